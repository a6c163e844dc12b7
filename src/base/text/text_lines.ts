/** The lines of a file that is a part of the app. On Windows, Git may have given it other line ends. */
export function textLines(text: string): string[] {
  return text.trimEnd().split(/\r?\n/);
}
