import type { Apart } from '../record/merge_named.ts';

/**
 * Merges a text of several lines that was changed on both sides, line by line: what was written on either side is in
 * it.
 */
export function mergeTexts({ mine, theirs, previous }: Apart<string>): string {
  if (mine === previous || mine === theirs) return theirs;
  if (theirs === previous) return mine;
  const versions = { mine: linesOf(mine), theirs: linesOf(theirs), previous: linesOf(previous) };
  return mergeLines(versions, { textOf: line => line, merge: ({ theirs: line }) => line }).join('\n');
}

function linesOf(text: string): readonly string[] {
  return text === '' ? [] : text.split('\n');
}

export interface LineKind<Line> {
  textOf(line: Line): string;
  /** Merges a line whose text is the same in all versions, but whose look may differ. */
  merge(versions: Apart<Line>): Line;
  /** Decides what becomes of a line that both sides have rewritten. When missing, both versions stay. */
  rewritten?:
    | ((lines: { readonly mine: readonly Line[]; readonly both: readonly Line[] }) => readonly Line[])
    | undefined;
}

/** Like `mergeTexts`, for lines that have more than a text. */
export function mergeLines<Line>(
  { mine, theirs, previous }: Apart<readonly Line[]>,
  { textOf, merge, rewritten = ({ both }) => both }: LineKind<Line>,
): readonly Line[] {
  const former = previous.map(textOf);
  const [own, other] = [mine, theirs].map(lines => changesOf(former, lines, textOf)) as [
    LineChanges<Line>,
    LineChanges<Line>,
  ];
  const merged: Line[] = [];
  // The lines between two that both sides have kept.
  let stretch = new Stretch(textOf);
  for (const [place, line] of [...previous, null].entries()) {
    stretch.write(own.written[place] ?? [], other.written[place] ?? []);
    const [here, there] = [own.kept.get(place), other.kept.get(place)];
    if (line !== null && (here === undefined || there === undefined)) {
      stretch.drop(line, here, there);
      continue;
    }
    merged.push(...(stretch.isRewritten ? rewritten(stretch) : stretch.both));
    stretch = new Stretch(textOf);
    if (line !== null && here !== undefined && there !== undefined)
      merged.push(merge({ mine: here, theirs: there, previous: line }));
  }
  return merged;
}

class Stretch<Line> {
  readonly mine: Line[] = [];
  readonly both: Line[] = [];
  /** The new lines of each side, without blank ones. */
  private readonly written = { mine: [] as string[], theirs: [] as string[] };
  private isDropped = false;

  constructor(private readonly textOf: (line: Line) => string) {}

  /** Whether both sides have replaced one former line by other words. */
  get isRewritten(): boolean {
    const { mine, theirs } = this.written;
    const hasOther = (texts: readonly string[], others: readonly string[]) =>
      texts.some(text => !others.includes(text));
    return this.isDropped && hasOther(mine, theirs) && hasOther(theirs, mine);
  }

  /**
   * Adds what both sides have written at one place. A line that both have written stands there once; blank lines
   * between paragraphs stay.
   */
  write(mine: readonly Line[], theirs: readonly Line[]): void {
    const { textOf, written } = this;
    const texts = theirs.map(textOf);
    const own = mine.filter(line => textOf(line) === '' || !texts.includes(textOf(line)));
    const isNew = theirs.length === 0 || own.some(line => textOf(line) !== '');
    this.mine.push(...mine);
    this.both.push(...theirs, ...(isNew ? own : []));
    written.mine.push(...mine.map(textOf).filter(Boolean));
    written.theirs.push(...texts.filter(Boolean));
  }

  drop(line: Line, here: Line | undefined, there: Line | undefined): void {
    if (here !== undefined) this.mine.push(here);
    else if (there === undefined && this.textOf(line) !== '') this.isDropped = true;
  }
}

interface LineChanges<Line> {
  /** Former lines that are still there, by their former places. */
  readonly kept: ReadonlyMap<number, Line>;
  /** The new lines in front of each former line, and behind the last one. */
  readonly written: readonly (readonly Line[])[];
}

function changesOf<Line>(
  former: readonly string[],
  lines: readonly Line[],
  textOf: (line: Line) => string,
): LineChanges<Line> {
  const common = commonLines(former, lines.map(textOf));
  const kept = new Map<number, Line>();
  const written: Line[][] = [[], ...former.map(() => [])];
  let place = 0;
  for (const [at, line] of lines.entries()) {
    const formerPlace = common[at];
    if (formerPlace === undefined) written[place]?.push(line);
    else {
      kept.set(formerPlace, line);
      place = formerPlace + 1;
    }
  }
  return { kept, written };
}

/** For each line, the place that it had in the former text; undefined for a new one. */
type FormerPlaces = readonly (number | undefined)[];

/** Finds the former lines. Most of a text is unchanged at its beginning and end, where nothing has to be searched. */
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

/**
 * Finds the longest series of lines that both texts have in the same order, since lines such as blank ones may stand in
 * a text many times.
 */
function mostCommonLines(former: readonly string[], lines: readonly string[]): FormerPlaces {
  // How many common lines follow from each pair of places on.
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
