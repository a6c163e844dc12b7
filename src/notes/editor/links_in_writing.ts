import { normalizeLinkUrl } from '../../base/text/urls.ts';
import type { DeltaDocument } from '../../richtext/delta/delta_document.ts';
import type { Edit, TextRange } from './surface/editing_surface.ts';

/**
 * An address on which the user has written on is another one now, or ends sooner: where its link is out of date. Links
 * with a text of their own are left alone.
 */
export function outdatedLinks({ before, after, index }: Edit): readonly TextRange[] {
  const address = linksAt(before, index).find(({ text, link }) => link === normalizeLinkUrl(text));
  return address ? linksAt(after, index).filter(({ link }) => link === address.link) : [];
}

function linksAt(document: DeltaDocument, index: number) {
  let end = 0;
  return document.flatMap(({ insert, attributes }) => {
    const text = typeof insert === 'string' ? insert : ' ';
    const start = end;
    end += text.length;
    const link = attributes?.link;
    // A line break may have come between its halves.
    const isHere = start <= index + 1 && index <= end;
    return isHere && typeof link === 'string' ? [{ index: start, length: text.length, text, link }] : [];
  });
}
