import { escapeNoteHtml } from '../../richtext/html/html_text.ts';

/** The line between the notes and what guests need to join. It shows in the plain text too. */
const line = /_{20,}/;

/**
 * Replaces the notes of an online meeting. The block below the line stays: without it Outlook calls the meeting off.
 * Null where there is none.
 */
export function notesWithJoinBlock(notes: string, written: string): string | null {
  const block = written.lastIndexOf('<div', written.search(line));
  if (block < 0 || !line.test(written)) return null;
  const [own = ''] = notes.split(line);
  const lines = own.trim().split('\n');
  const html = lines.map(text => `<div>${escapeNoteHtml(text) || '<br>'}</div>`).join('');
  return `<html><body>${html}${written.slice(block)}`;
}
