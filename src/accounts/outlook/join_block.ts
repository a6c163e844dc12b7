import { escapeNoteHtml } from '../../richtext/html/html_text.ts';

/** Between the notes and what guests need to join. It shows in the plain text too. */
const line = /_{20,}/;

/** The notes of an online meeting with other words. Without the block below the line, Outlook calls the meeting off. */
export function notesWithJoinBlock(notes: string, written: string): string | null {
  const block = written.lastIndexOf('<div', written.search(line));
  if (block < 0 || !line.test(written)) return null;
  const [own = ''] = notes.split(line);
  const lines = own.trim().split('\n');
  const html = lines.map(text => `<div>${escapeNoteHtml(text) || '<br>'}</div>`).join('');
  return `<html><body>${html}${written.slice(block)}`;
}
