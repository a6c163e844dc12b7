import type { DateTime } from '../../base/time/date_time.ts';
import { isValidCalendarDate } from '../days/calendar_dates.ts';
import { number, parseNumberOrNumeral } from './numerals.ts';

const solarDay = new RegExp(
  `(?<![农阴旧]历.{0,5})(?:(?<year>20\\d\\d|[去今明后])年)?(?<month>${number})月(?<day>${number})(?:号|(?<=\\d)日)`,
);
const leapYear = 2028;

/** The words for a day that no calendar has, such as 2月30日 or 2027年2月29日. Null when there are none. */
export function missingDayIn(text: string, today: DateTime): string | null {
  const found = solarDay.exec(text);
  const { year, month = '', day = '' } = found?.groups ?? {};
  if (!found) return null;
  const relative = '去今明后'.indexOf(year ?? '?');
  const named = relative < 0 ? Number(year ?? leapYear) : today.year + relative - 1;
  const [monthNumber, dayNumber] = [month, day].map(words => parseNumberOrNumeral(words) ?? 0);
  return isValidCalendarDate(named, monthNumber ?? 0, dayNumber ?? 0) ? null : found[0];
}
