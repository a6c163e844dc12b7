import { type DeltaDocument, imageOf } from './delta_document.ts';
import { pictureStandIn } from './html_to_text.ts';

/** The text of a document, not trimmed. */
export function deltaToPlainTextWithImagePlaceholder(document: DeltaDocument): string {
  return document
    .map(({ insert }) =>
      typeof insert === 'string' ? insert : imageOf(insert) === null ? '' : pictureStandIn,
    )
    .join('');
}
