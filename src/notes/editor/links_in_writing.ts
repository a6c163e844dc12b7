import { normalizeLinkUrl } from '../../base/text/urls.ts';
import type { DeltaDocument } from '../../richtext/delta/delta_document.ts';
import { deltaToPlainTextWithImagePlaceholder } from '../../richtext/delta/delta_text.ts';
import type { Edit, TextRange } from './surface/editing_surface.ts';

/**
 * Finds links that are out of date because the user has written on in their address: it is another one now, or ends
 * sooner. Links with a text of their own are left alone.
 */
export function outdatedLinks({ before, after, index }: Edit): readonly TextRange[] {
  const [text, newText] = [before, after].map(deltaToPlainTextWithImagePlaceholder);
  // A change of the look alone, such as to bold letters, leaves the links as they are.
  if (text === newText) return [];
  const address = linksAt(before, index).find(({ text, link }) => link === normalizeLinkUrl(text));
  if (!address) return [];
  const links = linksAt(after, index);
  // What undoing brings back has the link of the address as it was then.
  const whole = normalizeLinkUrl(links.map(({ text }) => text).join(''));
  return links.filter(({ link }) => link === address.link || link === whole);
}

/** The links at this place, and those that follow without a gap. */
function linksAt(document: DeltaDocument, index: number) {
  let end = 0;
  let isHere = false;
  return document.flatMap(({ insert, attributes }) => {
    const text = typeof insert === 'string' ? insert : ' ';
    const start = end;
    end += text.length;
    const link = attributes?.link;
    // A line break may have come between the halves of an address.
    isHere = typeof link === 'string' && (isHere || (start <= index + 1 && index <= end));
    return isHere && typeof link === 'string' ? [{ index: start, length: text.length, text, link }] : [];
  });
}
