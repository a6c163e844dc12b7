import type { DeltaDocument } from '../../richtext/delta/delta_document.ts';
import { deltaToPlainTextWithImagePlaceholder } from '../../richtext/delta/delta_text.ts';

export const longestNote = 3_000;

/** In characters, as the user counts them: without the blanks around the text. */
export function noteLength(document: DeltaDocument): number {
  return deltaToPlainTextWithImagePlaceholder(document).trim().length;
}

/** Longer notes come from the cloud. They can be changed and shortened, only not lengthened. */
export function isTooLong(document: DeltaDocument, previous: DeltaDocument): boolean {
  const length = noteLength(document);
  return length > longestNote && length > noteLength(previous);
}
