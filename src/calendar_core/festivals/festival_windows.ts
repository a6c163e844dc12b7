/*
 * Tells whether a day belongs to the travel window of a great holiday, and which holiday falls on
 * it. A lookup builds the windows of its whole solar year once and keeps them in a map shared by
 * the module. The windows are laid over each other in list order, which sets the order of joined
 * names and lets 除夕 name a day inside the longer window of 春节.
 */
import { DateTime } from '../../base/time/date_time.ts';
import { lunarToSolar } from '../lunar/lunar_to_solar.ts';
import { solarTermsOfYear } from '../lunar/solar_terms.ts';

/** A day on which people travel for one of the great holidays. */
interface FestivalWindowDay {
  /** Name of the holiday; empty on the days beside it. */
  readonly holiday: string;
  /** Whether people count these days by the solar calendar, not by the lunar one. */
  readonly solar: boolean;
}

interface Festival {
  readonly name: string;
  readonly day: DateTime | null | undefined;
  readonly daysBefore: number;
  readonly daysAfter: number;
  readonly isLunar?: boolean;
}

const firstYear = 1900;
const lastYear = 2101;
const knownYears = new Map<number, ReadonlyMap<number, FestivalWindowDay>>();

export function festivalWindowOf({ year, epochDay }: DateTime): FestivalWindowDay | null {
  // Checked before the cache, so the map never holds more than 202 years.
  if (year < firstYear || year > lastYear) return null;
  const known = knownYears.get(year) ?? windowsOfYear(year);
  knownYears.set(year, known);
  return known.get(epochDay) ?? null;
}

function windowsOfYear(year: number): ReadonlyMap<number, FestivalWindowDay> {
  const days = new Map<number, FestivalWindowDay>();
  for (const { name, day, daysBefore, daysAfter, isLunar = false } of festivalsOfYear(year)) {
    // A festival whose day is unknown gets no window.
    for (let offset = -daysBefore; day && offset <= daysAfter; offset++) {
      const date = day.addDays(offset);
      if (date.year !== year) continue;
      const other = days.get(date.epochDay);
      const names = [other?.holiday, offset === 0 && name].filter(Boolean);
      // Once a lunar window has covered a day, the day stays lunar whatever is laid over it later.
      days.set(date.epochDay, { holiday: names.join('·'), solar: other?.solar !== false && !isLunar });
    }
  }
  return days;
}

function festivalsOfYear(year: number): readonly Festival[] {
  const newYear = lunarToSolar(year, 1, 1);
  const qingMing = solarTermsOfYear(year).find(({ name }) => name === '清明')?.start.date;
  // 元旦 is listed twice because a year keeps only its own days. For 2025, the first entry loses
  // 2024-12-30 and 12-31, and the second one adds 2025-12-30 and 12-31.
  return [
    { name: '元旦', day: DateTime.wall(year), daysBefore: 2, daysAfter: 3 },
    { name: '元旦', day: DateTime.wall(year + 1), daysBefore: 2, daysAfter: 3 },
    { name: '春节', day: newYear, daysBefore: 8, daysAfter: 14, isLunar: true },
    { name: '除夕', day: newYear?.addDays(-1), daysBefore: 0, daysAfter: 0, isLunar: true },
    { name: '元宵', day: lunarToSolar(year, 1, 15), daysBefore: 0, daysAfter: 0, isLunar: true },
    { name: '清明', day: qingMing, daysBefore: 2, daysAfter: 2 },
    { name: '五一', day: DateTime.wall(year, 5), daysBefore: 2, daysAfter: 4 },
    { name: '端午', day: lunarToSolar(year, 5, 5), daysBefore: 2, daysAfter: 2 },
    { name: '中秋', day: lunarToSolar(year, 8, 15), daysBefore: 2, daysAfter: 4 },
    { name: '国庆', day: DateTime.wall(year, 10), daysBefore: 1, daysAfter: 8 },
  ];
}
