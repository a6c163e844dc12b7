/** The text without the characters that some system refuses in names of files. */
export function safeFileName(text: string): string {
  return text.replace(/[\p{Cc}\\/:*?"<>|]/gu, '_');
}
