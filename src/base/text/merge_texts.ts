import type { Apart } from '../record/merge_named.ts';

/** A text of several lines that was changed on both sides: what was written on either is there, line by line. */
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
  /** Of a line that says the same in all versions, but may look different. */
  merge(versions: Apart<Line>): Line;
  /** Both sides have written a line anew: what stands there then. Without this, `both`. */
  rewritten?:
    | ((lines: { readonly mine: readonly Line[]; readonly both: readonly Line[] }) => readonly Line[])
    | undefined;
}

/** As `mergeTexts`, for lines that are more than their text. */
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
  // What lies between two lines that both sides have kept.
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
  /** Without blank lines. */
  private readonly written = { mine: [] as string[], theirs: [] as string[] };
  private isDropped = false;

  constructor(private readonly textOf: (line: Line) => string) {}

  /** A line of which neither side has left anything, with other words from each. */
  get isRewritten(): boolean {
    const { mine, theirs } = this.written;
    const hasOther = (texts: readonly string[], others: readonly string[]) =>
      texts.some(text => !others.includes(text));
    return this.isDropped && hasOther(mine, theirs) && hasOther(theirs, mine);
  }

  /** What both have written in one place stands there once. Blank lines keep paragraphs apart. */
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
  /** By the places of the former lines that are left. */
  readonly kept: ReadonlyMap<number, Line>;
  /** The new lines before each former one, and at the end. */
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
