// Adds `URL.canParse`, which iPhones know since iOS 17. The page and the worker that replaces the host import it first.
URL.canParse ??= (url, base) => {
  try {
    return Boolean(new URL(url, base));
  } catch {
    return false;
  }
};
