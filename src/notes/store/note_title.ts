import { noteHtmlToPlainText } from '../../richtext/delta/html_to_text.ts';
import type { Note } from './note.ts';

const longestTitle = 50;

export function noteTitleFromContent(html: string): string {
  return noteTitleFromText(noteHtmlToPlainText(html));
}

/** The first line with a text, cut where it is long. */
export function noteTitleFromText(text: string): string {
  const [line = ''] = text.trim().split('\n');
  const title = line.trim();
  if (title.length <= longestTitle) return title || '无标题';
  // A cut through an emoji would leave half of it.
  const isInsideEmoji = /[\uD800-\uDBFF]/.test(title.charAt(longestTitle - 1));
  return `${title.slice(0, isInsideEmoji ? longestTitle - 1 : longestTitle)}...`;
}

/** The title after the text was changed. One that was not taken from the text stays until another line comes first. */
export function noteTitleAfterEdit({ title, plainText }: Pick<Note, 'title' | 'plainText'>, text: string) {
  const newTitle = noteTitleFromText(text);
  return title !== '' && noteTitleFromText(plainText) === newTitle ? title : newTitle;
}
