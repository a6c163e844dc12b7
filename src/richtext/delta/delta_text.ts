import { type DeltaDocument, imageOf } from './delta_document.ts';

/** Stands for a picture wherever a note is shown or counted as text. */
export const pictureText = '[图片]';

/** Not trimmed. */
export function deltaToPlainTextWithImagePlaceholder(document: DeltaDocument): string {
  return document
    .map(({ insert }) => (typeof insert === 'string' ? insert : imageOf(insert) === null ? '' : pictureText))
    .join('');
}
