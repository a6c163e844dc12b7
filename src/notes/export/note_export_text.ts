import {
  composeNoteExportText,
  type NoteExportFormat,
  noteHtmlToExportPlainText,
  noteHtmlToMarkdown,
} from '../../richtext/export/note_export.ts';
import type { Note } from '../store/note.ts';
import { noteTitleFromContent } from '../store/note_title.ts';

/** Empty when there is nothing to take out. */
export function noteExportText(
  { title, content }: Pick<Note, 'title' | 'content'>,
  format: NoteExportFormat,
): string {
  const body = format === 'markdown' ? noteHtmlToMarkdown(content) : noteHtmlToExportPlainText(content);
  // One that was made from the text says nothing new, and may have been cut.
  const ownTitle = title === noteTitleFromContent(content) ? '' : title;
  return composeNoteExportText(ownTitle, body, format);
}
