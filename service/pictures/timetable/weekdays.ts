import { weekdayIndexOf } from '../../../src/calendar_core/typed_dates/numerals.ts';
import { type Area, type FlatWord, middleOf } from './flat_words.ts';

/** The place of a day's lessons. */
export interface DayColumn {
  /** 1 is Monday. */
  readonly day: number;
  readonly left: number;
  readonly right: number;
  readonly middle: number;
}

export interface DayHeader {
  readonly columns: readonly DayColumn[];
  /** Where the lessons below this place begin. */
  bottomAt(x: number): number;
  /** Whether lines part the days. */
  readonly hasLines: boolean;
}

const english = ['mon', 'tue', 'wed', 'thu', 'fri', 'sat', 'sun'];

/** Finds the names of the days, at least two in a line. */
export function findDays(words: readonly FlatWord[]): DayHeader | null {
  const found = words.flatMap(word => {
    const day = dayOf(word.text);
    return day > 0 ? [{ day, area: word.area, cell: word.cell }] : [];
  });
  const lines = found.map(({ area }) => found.filter(other => isBeside(area, other.area)));
  const size = (line: typeof found) => new Set(line.map(({ day }) => day)).size;
  const best = lines.reduce<typeof found>((a, b) => (size(b) > size(a) ? b : a), []);
  if (size(best) < 2) return null;

  const days = fillGaps(best.map(({ day, area }) => ({ day, middle: middleOf(area)[0] })));
  const cellOf = (middle: number) => best.find(({ area }) => middleOf(area)[0] === middle)?.cell;
  const isAlone = (cell: Area) =>
    days.filter(({ middle }) => cell.left < middle && middle < cell.right).length === 1;
  const columns = days.map(({ day, middle }, index) => {
    const [before, after] = [days[index - 1]?.middle, days[index + 1]?.middle];
    const half =
      ((after ?? middle) - (before ?? middle)) / (before === undefined || after === undefined ? 2 : 4);
    const cell = cellOf(middle);
    const { left, right } =
      cell && isAlone(cell)
        ? cell
        : {
            left: before === undefined ? middle - half : (before + middle) / 2,
            right: after === undefined ? middle + half : (after + middle) / 2,
          };
    return { day, middle, left, right };
  });
  const nearest = (x: number) =>
    best.reduce((a, b) => (Math.abs(middleOf(b.area)[0] - x) < Math.abs(middleOf(a.area)[0] - x) ? b : a));
  return {
    columns,
    bottomAt: x => nearest(x).area.bottom,
    hasLines: best.filter(({ cell }) => isAlone(cell)).length > best.length / 2,
  };
}

/** The day that a text names: 1 is Monday. 0 for any other text. */
function dayOf(text: string): number {
  if (text.length > 14 || /至|次|数/.test(text)) return 0;
  // 一 is easily overlooked, or taken for a dash.
  if (/^(?:星期|礼拜|周)[-—–]?$/.test(text)) return 1;
  const [, name = '', digit] =
    /^(?:星期|礼拜|周)([一二三四五六日天])/.exec(text) ??
    /^(?:星期|礼拜|周)()([1-7])(?!\d)/.exec(text) ??
    /^([一二三四五六日])$/.exec(text) ??
    [];
  if (digit) return Number(digit);
  if (name) return weekdayIndexOf(name);
  return english.findIndex(start => new RegExp(`^${start}(?:[a-z]*day)?\\b`, 'i').test(text)) + 1;
}

function isBeside(a: Area, b: Area): boolean {
  const [[x, y], [otherX, otherY]] = [middleOf(a), middleOf(b)];
  // In a photograph, level lines run together.
  return Math.abs(y - otherY) < a.bottom - a.top + 0.03 * Math.abs(x - otherX);
}

/** A day that could not be read stands between its neighbours. */
function fillGaps(days: readonly { day: number; middle: number }[]) {
  const sorted = days
    .toSorted((a, b) => a.middle - b.middle)
    .filter(({ day }, index, all) => all.findIndex(other => other.day === day) === index);
  return sorted.flatMap((one, index) => {
    const next = sorted[index + 1];
    const missing = next ? next.day - one.day - 1 : 0;
    if (!next || missing <= 0) return [one];
    const step = (next.middle - one.middle) / (missing + 1);
    return Array.from({ length: missing + 1 }, (_, count) => ({
      day: one.day + count,
      middle: one.middle + count * step,
    }));
  });
}
