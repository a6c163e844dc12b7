import type { Apart } from '../../base/record/merge_named.ts';
import { canonicalJson } from '../../base/text/canonical_json.ts';
import { type LineKind, mergeLines } from '../../base/text/merge_texts.ts';
import { DeltaBuilder, type DeltaOperation } from './delta_document.ts';
import { deltaToNoteHtml } from './delta_to_html.ts';
import { isWholeNoteHtml, noteHtmlToDelta } from './html_to_delta.ts';

/** A line of a note, with the break that ends it. */
interface NoteLine {
  /** What the line is compared by. A picture counts by its address. */
  readonly text: string;
  readonly operations: readonly DeltaOperation[];
}

type Rewritten = NonNullable<LineKind<NoteLine>['rewritten']>;

/** Joins what was written in a note on both sides, line by line. Null where a damaged tag hides some of it. */
export function mergeNoteHtml(versions: Apart<string>, rewritten?: Rewritten): string | null {
  const { mine, theirs, previous } = versions;
  if (mine === previous || mine === theirs) return theirs;
  if (theirs === previous) return mine;
  if (![mine, theirs].every(isWholeNoteHtml)) return null;
  const lines = mergeLines(
    { mine: linesOfNote(mine), theirs: linesOfNote(theirs), previous: linesOfNote(previous) },
    { textOf: ({ text }) => text, merge: newestLook, rewritten },
  );
  const builder = new DeltaBuilder();
  for (const { insert = '', attributes } of lines.flatMap(({ operations }) => operations))
    builder.add(insert, attributes);
  return deltaToNoteHtml(builder.document);
}

export function linesOfNote(html: string): readonly NoteLine[] {
  const lines: NoteLine[] = [];
  let [text, operations]: [string, DeltaOperation[]] = ['', []];
  for (const operation of noteHtmlToDelta(html)) {
    const { insert } = operation;
    if (typeof insert !== 'string') {
      text += canonicalJson(insert ?? null);
      operations.push(operation);
      continue;
    }
    for (const piece of insert.split(/(?<=\n)/)) {
      text += piece;
      operations.push({ ...operation, insert: piece });
      if (!piece.endsWith('\n')) continue;
      lines.push({ text: text.trim(), operations });
      [text, operations] = ['', []];
    }
  }
  return lines;
}

function newestLook({ mine, theirs, previous }: Apart<NoteLine>): NoteLine {
  const isSame = canonicalJson(mine.operations) === canonicalJson(previous.operations);
  return isSame ? theirs : mine;
}
