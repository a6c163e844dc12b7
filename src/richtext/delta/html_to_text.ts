import { NoteHtmlReader } from './note_html_reader.ts';

/** Stands for a picture wherever a note is shown or counted as text. */
export const pictureStandIn = '[图片]';

/** The text of a note as lists and searches show it, a line for each of its lines. Not trimmed. */
export function noteHtmlToPlainText(html: string): string {
  return new NoteHtmlReader(html)
    .read()
    .map(
      ({ text, image, endsLine }) => (image === null ? '' : pictureStandIn) + text + (endsLine ? '\n' : ''),
    )
    .join('');
}
