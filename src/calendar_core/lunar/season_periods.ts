import type { DateTime } from '../../base/time/date_time.ts';
import { dayGanzhi } from './ganzhi.ts';
import { lastIndexOfTerm, solarTermAt } from './solar_terms.ts';

/** A stretch of the hottest or the coldest weeks. */
export interface SeasonPeriod {
  readonly name: string;
  /** Which day of the period it is, from 1. */
  readonly dayIndex: number;
}

const nines = '一二三四五六七八九';

/** The 数九 period of a day, of nine times nine days from the winter solstice. */
export function shuJiu(date: DateTime): SeasonPeriod | null {
  const solstice = solarTermAt(lastIndexOfTerm('冬至', date));
  const day = solstice ? date.daysSince(solstice.start) : 81;
  return day < 81 ? { name: `${nines.charAt(Math.floor(day / 9))}九`, dayIndex: (day % 9) + 1 } : null;
}

/**
 * The 三伏 period of a day. They begin with the third 庚 day after the summer solstice; the last ten days begin with the
 * first 庚 day after 立秋.
 */
export function sanFu(date: DateTime): SeasonPeriod | null {
  const solsticeIndex = lastIndexOfTerm('夏至', date);
  const solstice = solarTermAt(solsticeIndex)?.start.epochDay;
  const autumn = solarTermAt(solsticeIndex + 3)?.start.epochDay;
  if (solstice === undefined || autumn === undefined) return null;

  const start = solstice + ((6 - dayGanzhi(solstice).stemIndex + 10) % 10) + 20;
  const lastTenDays = autumn > start + 20 ? 30 : 20;
  const day = date.epochDay - start;
  if (day < 0 || day >= lastTenDays + 10) return null;
  if (day < 10) return { name: '初伏', dayIndex: day + 1 };
  if (day < lastTenDays) return { name: '中伏', dayIndex: day - 9 };
  return { name: '末伏', dayIndex: day - lastTenDays + 1 };
}

/** What the calendar shows on the first day of each of these periods: 初伏, 冬二九. */
export function seasonLabel(date: DateTime): string {
  const heat = sanFu(date);
  if (heat) return heat.dayIndex === 1 ? heat.name : '';
  const cold = shuJiu(date);
  return cold?.dayIndex === 1 ? `冬${cold.name}` : '';
}
