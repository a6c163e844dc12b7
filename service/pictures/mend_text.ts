const wideSigns = /[！-～]/g;
const keptWide = /[（），：；！？]/;

/** Corrects what is easily misread: narrow digits and letters as wide ones, and 一 as a dash where none can be. */
export function mendText(text: string): string {
  return text
    .replace(wideSigns, wide =>
      keptWide.test(wide) ? wide : String.fromCharCode(wide.charCodeAt(0) - 0xfee0),
    )
    .replace(/(?<=\d)：(?=\d)/g, ':')
    .replace(/(?<=[教第])[-—–](?=\d|节)/g, '一')
    .trim();
}
