import { DeltaBuilder, type DeltaDocument, sanitizeNoteDelta } from './delta_document.ts';
import { autoLinkDelta } from './delta_links.ts';
import { NoteHtmlReader } from './note_html_reader.ts';

/**
 * Reads the HTML of a stored note. HTML from elsewhere goes through `foreignHtmlToNoteHtml` first. A failure is the
 * caller's to handle: an empty document in its place would be stored over the note.
 */
export function noteHtmlToDelta(html: string): DeltaDocument {
  if (html === '') return [];
  const builder = new DeltaBuilder();
  for (const { text, image, inline, line, endsLine } of new NoteHtmlReader(html).read()) {
    if (image !== null) builder.add({ image }, inline);
    builder.add(text, inline);
    if (endsLine) builder.add('\n', line);
  }
  builder.endLastLine();
  return autoLinkDelta(sanitizeNoteDelta(builder.document));
}

/**
 * Whether all text of a note can be read. Where a damaged tag hides some of it, the rest must not be stored over the
 * note.
 */
export function isWholeNoteHtml(html: string): boolean {
  const reader = new NoteHtmlReader(html);
  reader.read();
  return !reader.hasSwallowedText;
}
