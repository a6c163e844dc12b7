import { type Apart, mergeNamed } from '../record/merge_named.ts';

/** A text of several lines that was changed on both sides: what was written on either is there, line by line. */
export function mergeTexts({ mine, theirs, previous }: Apart<string>): string {
  if (mine === previous || mine === theirs) return theirs;
  if (theirs === previous) return mine;
  const versions = { mine: linesOf(mine), theirs: linesOf(theirs), previous: linesOf(previous) };
  const lines = mergeNamed(versions, { nameOf: ({ name }) => name, merge: line => line.theirs });
  return lines.map(({ text }) => text).join('\n');
}

/** Lines may say the same: the second one is another line than the first. */
function linesOf(text: string): readonly { readonly name: string; readonly text: string }[] {
  const counts = new Map<string, number>();
  if (text === '') return [];
  return text.split('\n').map(line => {
    const count = (counts.get(line) ?? 0) + 1;
    counts.set(line, count);
    return { name: `${count} ${line}`, text: line };
  });
}
