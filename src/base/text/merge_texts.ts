import type { Apart } from '../record/merge_named.ts';

/** A text of several lines that was changed on both sides: what was written on either is there, line by line. */
export function mergeTexts({ mine, theirs, previous }: Apart<string>): string {
  if (mine === previous || mine === theirs) return theirs;
  if (theirs === previous) return mine;
  const former = linesOf(previous);
  const [own, other] = [changesOf(former, linesOf(mine)), changesOf(former, linesOf(theirs))];
  const lineAt = (place: number) =>
    own.kept.has(place) && other.kept.has(place) ? former.slice(place, place + 1) : [];
  const merged = other.written.flatMap((written, place) => [
    ...written,
    ...withoutRepeated(own.written[place] ?? [], written),
    ...lineAt(place),
  ]);
  return merged.join('\n');
}

function linesOf(text: string): readonly string[] {
  return text === '' ? [] : text.split('\n');
}

/** What both have written in one place stands there once. Blank lines keep paragraphs apart. */
function withoutRepeated(lines: readonly string[], others: readonly string[]): readonly string[] {
  const own = lines.filter(line => line === '' || !others.includes(line));
  return others.length === 0 || own.some(line => line !== '') ? own : [];
}

interface TextChanges {
  /** Places of the former lines that are left. */
  readonly kept: ReadonlySet<number | undefined>;
  /** The new lines before each former one, and at the end. */
  readonly written: readonly (readonly string[])[];
}

function changesOf(former: readonly string[], lines: readonly string[]): TextChanges {
  const common = commonLines(former, lines);
  const written: string[][] = [[], ...former.map(() => [])];
  let place = 0;
  for (const [at, line] of lines.entries()) {
    const formerPlace = common[at];
    if (formerPlace === undefined) written[place]?.push(line);
    else place = formerPlace + 1;
  }
  return { kept: new Set(common), written };
}

/** For each line the place of the former one that it is, if any. */
type FormerPlaces = readonly (number | undefined)[];

/** Most of a text is as it was, and needs no search. */
function commonLines(former: readonly string[], lines: readonly string[]): FormerPlaces {
  const least = Math.min(former.length, lines.length);
  let [start, end] = [0, 0];
  while (start < least && former[start] === lines[start]) start++;
  while (end < least - start && former.at(-end - 1) === lines.at(-end - 1)) end++;
  const [formerEnd, linesEnd] = [former.length - end, lines.length - end];
  return [
    ...lines.slice(0, start).keys(),
    ...mostCommonLines(former.slice(start, formerEnd), lines.slice(start, linesEnd)).map(place =>
      place === undefined ? place : place + start,
    ),
    ...lines.slice(linesEnd).map((_, at) => formerEnd + at),
  ];
}

/** Lines may say the same, as blank ones do: as many as possible are taken for former ones, in their order. */
function mostCommonLines(former: readonly string[], lines: readonly string[]): FormerPlaces {
  // How many are common from these places on.
  const counts = Array.from({ length: former.length + 1 }, () => new Uint16Array(lines.length + 1));
  const countAt = (place: number, at: number) => counts[place]?.[at] ?? 0;
  for (let place = former.length - 1; place >= 0; place--) {
    const row = counts[place];
    for (let at = lines.length - 1; row && at >= 0; at--) {
      row[at] =
        former[place] === lines[at]
          ? countAt(place + 1, at + 1) + 1
          : Math.max(countAt(place + 1, at), countAt(place, at + 1));
    }
  }
  let place = 0;
  return lines.map((line, at) => {
    const count = countAt(place, at);
    while (count > 0 && former[place] !== line && countAt(place + 1, at) === count) place++;
    return count > 0 && former[place] === line ? place++ : undefined;
  });
}
