// iPhones know it since iOS 17. Imported first by the page and by what has the host's place there.
URL.canParse ??= (url, base) => {
  try {
    return Boolean(new URL(url, base));
  } catch {
    return false;
  }
};
