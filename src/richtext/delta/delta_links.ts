import { findUrlSpansInText, normalizeLinkUrl, type UrlSpan } from '../../base/text/urls.ts';
import { DeltaBuilder, type DeltaDocument, type DeltaOperation } from './delta_document.ts';

/** An address without a link. Its place is counted in UTF-16 code units of the document; a picture counts as one. */
export interface UnlinkedUrl {
  readonly start: number;
  readonly length: number;
  /** Where the link is to lead. */
  readonly url: string;
}

/** Links every address that has no link yet. */
export function autoLinkDelta(document: DeltaDocument): DeltaDocument {
  const builder = new DeltaBuilder();
  for (const operation of document) {
    const { insert, attributes } = operation;
    if (insert === undefined) continue;
    if (typeof insert !== 'string') {
      builder.add(insert, attributes);
      continue;
    }
    let end = 0;
    for (const span of unlinkedSpans(operation)) {
      builder.add(insert.slice(end, span.start), attributes);
      builder.add(span.url, { ...attributes, link: normalizeLinkUrl(span.url) });
      end = span.end;
    }
    builder.add(insert.slice(end), attributes);
  }
  builder.endLastLine();
  return builder.document;
}

/** The addresses that the editor links while the user types. */
export function findUnlinkedUrlSpans(document: DeltaDocument): readonly UnlinkedUrl[] {
  const found: UnlinkedUrl[] = [];
  let offset = 0;
  for (const operation of document) {
    for (const { start, end, url } of unlinkedSpans(operation)) {
      found.push({ start: offset + start, length: end - start, url: normalizeLinkUrl(url) });
    }
    if (operation.insert !== undefined)
      offset += typeof operation.insert === 'string' ? operation.insert.length : 1;
  }
  return found;
}

function unlinkedSpans({ insert, attributes }: DeltaOperation): readonly UrlSpan[] {
  return typeof insert === 'string' && (attributes?.link ?? null) === null ? findUrlSpansInText(insert) : [];
}
