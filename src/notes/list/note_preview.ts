import { KeywordMatcher } from '../../base/text/keyword_matcher.ts';
import type { Note } from '../store/note.ts';

/** Length of a title that was cut from a long first line; one less where an emoji would be cut. */
const cutTitles = [50, 49];

/** What a title that was cut from the first line shares with it; null for any other title. */
export function autoTitlePrefix(title: string): string | null {
  const length = cutTitles.find(cut => ['...', '…'].includes(title.slice(cut)));
  return length === undefined ? null : title.slice(0, length);
}

/** The text that is shown below the title, without repeating it. */
export function notePreviewText(note: Pick<Note, 'title' | 'plainText'>): string {
  const text = note.plainText.replaceAll('\r\n', '\n').trim();
  const title = note.title.trim();
  if (title === '') return text;
  const lineEnd = text.indexOf('\n');
  const firstLine = (lineEnd < 0 ? text : text.slice(0, lineEnd)).trim();
  if (firstLine === title) return lineEnd < 0 ? '' : text.slice(lineEnd).trim();
  const prefix = autoTitlePrefix(title);
  return prefix !== null && firstLine.startsWith(prefix) ? text.slice(prefix.length).trim() : text;
}

const longestPreview = 100;
/** So many characters of a preview are seen even in a narrow list. */
const surelySeen = 24;
/** The half of an emoji that is left where a text was cut. */
const halfEmoji = /^[\uDC00-\uDFFF]|[\uD800-\uDBFF]$/g;

/** The beginning of the preview or, while searching, the place where something was found. */
export function shownPreview(note: Pick<Note, 'title' | 'plainText'>, keyword: string): string {
  const text = notePreviewText(note);
  return excerpt(text, findIn(text, keyword));
}

/**
 * The place in the text, not in the title, where something was found. Null for a locked note, whose text nobody may
 * see.
 */
export function foundInText(
  note: Pick<Note, 'title' | 'plainText' | 'isLock'>,
  keyword: string,
): string | null {
  if (note.isLock) return null;
  const text = notePreviewText(note);
  const found = findIn(text, keyword);
  return found && excerpt(text, found);
}

interface TextRange {
  readonly start: number;
  readonly end: number;
}

function findIn(text: string, keyword: string): TextRange | null {
  return keyword === '' ? null : (new KeywordMatcher(keyword).findRanges(text)[0] ?? null);
}

function excerpt(text: string, found: TextRange | null): string {
  const start = found && found.end > surelySeen ? Math.max(found.start - 8, 0) : 0;
  const end = start + longestPreview;
  const shown = text.slice(start, end).replace(halfEmoji, '');
  return `${start > 0 ? '…' : ''}${shown}${text.length > end ? '...' : ''}`;
}
