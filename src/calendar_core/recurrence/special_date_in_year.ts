import { DateTime } from '../../base/time/date_time.ts';
import { LunarDate } from '../lunar/lunar_date.ts';
import { lunarToSolar } from '../lunar/lunar_to_solar.ts';
import type { SpecialDateData } from './special_date_data.ts';

/** The day on which a special date returns, in a lunar year for a lunar one. 29 February is 1 March in common years. */
export function specialDateInYear(data: SpecialDateData, start: DateTime, year: number): DateTime | null {
  if (!data.isLunar) return DateTime.wall(year, start.month, start.day);
  if (data.lunarMonth !== null && data.lunarDay !== null) {
    return lunarToSolar(year, data.lunarMonth, data.lunarDay, data.isLeapMonth);
  }
  const lunarStart = LunarDate.fromSolar(start);
  if (!lunarStart) return null;
  return lunarToSolar(year, lunarStart.month, lunarStart.day, data.isLeapMonth || lunarStart.month < 0);
}
