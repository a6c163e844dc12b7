import type { RecognisedSpan } from './recognise_date_text.ts';

/** The words that are still there after a change of the text, at their new places. */
export function clampSpans(
  spans: readonly RecognisedSpan[],
  before: string,
  text: string,
): readonly RecognisedSpan[] {
  if (text === before) return spans;
  const { head, tail } = unchangedEnds(before, text);
  const shift = text.length - before.length;
  return spans.flatMap(span => {
    if (span.end <= head) return span;
    if (span.start < before.length - tail) return [];
    return { ...span, start: span.start + shift, end: span.end + shift };
  });
}

/** Whether something was taken out and nothing put in. */
export function isDeletion(before: string, text: string): boolean {
  const { head, tail } = unchangedEnds(before, text);
  return text.length < before.length && head + tail === text.length;
}

function unchangedEnds(before: string, text: string): { readonly head: number; readonly tail: number } {
  const shorter = Math.min(before.length, text.length);
  let head = 0;
  while (head < shorter && before[head] === text[head]) head++;
  let tail = 0;
  while (tail < shorter - head && before.at(-1 - tail) === text.at(-1 - tail)) tail++;
  return { head, tail };
}
