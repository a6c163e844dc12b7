/** An item is known by this form of its name: blanks that nobody sees make no other item. Empty is no name. */
export function normalizeItemText(text: string): string {
  // Most names are clean, and all records are filed by theirs.
  if (/^[\w\u3400-\u9fff]*$/.test(text)) return text;
  return text
    .replace(/[\u200b-\u200d\u2060\ufeff]/g, '')
    .replace(/\s+/g, ' ')
    .trim();
}
