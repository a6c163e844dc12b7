import {
  composeNoteExportText,
  type NoteExportFormat,
  noteHtmlToExportPlainText,
  noteHtmlToMarkdown,
} from '../../richtext/export/note_export.ts';
import type { Note } from '../store/note.ts';
import { noteTitleFromContent } from '../store/note_title.ts';

/** The text of a note in a form to be copied. Empty when there is none. */
export function noteExportText(
  { title, content }: Pick<Note, 'title' | 'content'>,
  format: NoteExportFormat,
): string {
  const body = format === 'markdown' ? noteHtmlToMarkdown(content) : noteHtmlToExportPlainText(content);
  // A title that was made from the text says nothing new, and may have been cut.
  const ownTitle = title === noteTitleFromContent(content) ? '' : title;
  return composeNoteExportText(ownTitle, body, format);
}
