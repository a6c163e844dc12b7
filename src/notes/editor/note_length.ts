import type { DeltaDocument } from '../../richtext/delta/delta_document.ts';
import { deltaToPlainTextWithImagePlaceholder } from '../../richtext/delta/delta_text.ts';

export const longestNote = 3_000;

/** Length in characters, as the user counts them: without the blanks around the text. */
export function noteLength(document: DeltaDocument): number {
  return deltaToPlainTextWithImagePlaceholder(document).trim().length;
}

/** The document without its last characters, as many as `excess` says. */
export function withoutEnd(document: DeltaDocument, excess: number): DeltaDocument {
  const left = [...document];
  let surplus = excess;
  for (let last = left.pop(); last; last = left.pop()) {
    const text = deltaToPlainTextWithImagePlaceholder([last]);
    if (text.length > surplus && typeof last.insert === 'string') {
      // A cut through an emoji would leave half of it.
      const insert = text.slice(0, text.length - surplus).replace(/[\uD800-\uDBFF]$/, '');
      return insert === '' ? left : [...left, { ...last, insert }];
    }
    surplus = Math.max(surplus - text.length, 0);
  }
  return left;
}

/**
 * Whether a change makes a note longer than it may be. Longer notes come from the cloud: they can be changed and
 * shortened, only not lengthened.
 */
export function isTooLong(document: DeltaDocument, previous: DeltaDocument): boolean {
  const length = noteLength(document);
  return length > longestNote && length > noteLength(previous);
}
