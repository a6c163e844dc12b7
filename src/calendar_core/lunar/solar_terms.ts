import { DateTime, epochDayOf } from '../../base/time/date_time.ts';
import { firstTableYear, lunarTableRow } from './lunar_table.ts';

export interface SolarTerm {
  readonly name: string;
  /** When the term begins, to the minute, by the clocks of China wherever the device is. */
  readonly start: DateTime;
}

/** The terms in the order of the solar year. The first of each two begins a month of the stems and branches. */
const termNames = [
  '小寒',
  '大寒',
  '立春',
  '雨水',
  '惊蛰',
  '春分',
  '清明',
  '谷雨',
  '立夏',
  '小满',
  '芒种',
  '夏至',
  '小暑',
  '大暑',
  '立秋',
  '处暑',
  '白露',
  '秋分',
  '寒露',
  '霜降',
  '立冬',
  '小雪',
  '大雪',
  '冬至',
] as const;

const knownStarts = new Map<number, readonly number[]>();

/** When the terms of a solar year begin, in minutes since 1970. */
function termStarts(year: number): readonly number[] {
  const known = knownStarts.get(year);
  if (known) return known;
  const steps = lunarTableRow(year)?.termSteps ?? '';
  let minute = epochDayOf(year, 1, 1) * 1440;
  const starts = Array.from({ length: steps.length / 3 }, (_, index) => {
    minute += Number.parseInt(steps.slice(index * 3, index * 3 + 3), 36);
    return minute;
  });
  knownStarts.set(year, starts);
  return starts;
}

/** The terms that begin in a solar year, from 小寒 to 冬至. None outside the years that the calendar knows. */
export function solarTermsOfYear(year: number): readonly SolarTerm[] {
  const first = (year - firstTableYear) * 24;
  return termNames.flatMap((_, index) => solarTermAt(first + index) ?? []);
}

// The terms of all years stand in one row. An index is a place in it.

export function solarTermAt(index: number): SolarTerm | null {
  const name = termNames[index % 24];
  const start = termStarts(firstTableYear + Math.floor(index / 24))[index % 24];
  return name === undefined || start === undefined
    ? null
    : { name, start: DateTime.ofReading(start * 60_000) };
}

/** Index of the last term that has begun by a moment. */
export function termIndexAt({ year, reading }: DateTime): number {
  const minute = Math.floor(reading / 60_000);
  // In January, before the first term of the year, this finds -1: the last term of the year before.
  return (year - firstTableYear) * 24 + termStarts(year).findLastIndex(start => start <= minute);
}

/** Index of the last term that begins on a day or before it. */
export function termIndexOnDay(date: DateTime): number {
  return termIndexAt(date.with({ hour: 23, minute: 59 }));
}

/** Index of the last term of this name that begins on a day or before it. */
export function lastIndexOfTerm(name: (typeof termNames)[number], date: DateTime): number {
  const current = termIndexOnDay(date);
  return current - ((current - termNames.indexOf(name) + 24) % 24);
}
