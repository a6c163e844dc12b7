/** No system takes these characters in the name of a file. */
export function safeFileName(text: string): string {
  return text.replace(/[\p{Cc}\\/:*?"<>|]/gu, '_');
}
