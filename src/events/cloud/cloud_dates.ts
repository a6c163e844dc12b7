import { SpecialEventType } from '../../app_state/enumerations.ts';
import { decodeJsonObject } from '../../base/text/json_object.ts';
import { parseInteger } from '../../base/text/stored_values.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { LunarDate } from '../../calendar_core/lunar/lunar_date.ts';
import { lunarToSolar } from '../../calendar_core/lunar/lunar_to_solar.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import type { CalendarItem } from '../model/calendar_item.ts';

/** A date in numbers as the cloud has it, of the lunar calendar for items that go by it. A year may be 0: unknown. */
export interface CloudDate {
  readonly year: number;
  readonly month: number;
  readonly day: number;
}

export const noCloudDate: CloudDate = { year: 0, month: 0, day: 0 };

/** Fails for a kind of day that only a later version knows: it would go back to the cloud as an ordinary one. */
export function readCloudSpecialData(value: unknown): SpecialDateData | null {
  const json = decodeJsonObject(value);
  const type = parseInteger(json?.type) ?? 0;
  if (!SpecialEventType.read(type)) throw new Error('特殊日类型来自更新的版本，更新后即可查看');
  return json && SpecialDateData.fromJson(json);
}

/**
 * The special data of an item. Where one that goes by the lunar calendar does not say its month and day, they are those
 * of its start.
 */
export function effectiveSpecialData(
  { start, specialData: data }: Pick<CalendarItem, 'start' | 'specialData'>,
  currentYear: number,
): SpecialDateData | null {
  const isWhole = !data?.isLunar || (data.lunarMonth !== null && data.lunarDay !== null);
  const lunar = isWhole || !start ? null : LunarDate.fromSolar(start);
  if (!data || !lunar) return data;
  const keepsYear = isYearUnknown(data, currentYear) || data.hasKnownOriginYear(currentYear);
  return data.copyWith({
    lunarMonth: Math.abs(lunar.month),
    lunarDay: lunar.day,
    isLeapMonth: data.isLeapMonth || lunar.month < 0,
    originYear: keepsYear ? undefined : lunar.year,
  });
}

/** The cloud's numbers for the start of an item, whose lunar month and day are known, or for its end. */
export function cloudDateFieldsOf(
  date: DateTime,
  data: SpecialDateData | null,
  { isStart, currentYear }: { readonly isStart: boolean; readonly currentYear: number },
): CloudDate {
  const { month, day } = date;
  const year = cloudYearOf(date, data, currentYear);
  if (!data?.isLunar) return { year, month, day };
  const { lunarMonth, lunarDay, type } = data;
  if (isStart && lunarMonth !== null && lunarDay !== null) {
    return { year, month: Math.abs(lunarMonth), day: lunarDay };
  }
  const lunar = LunarDate.fromSolar(date);
  if (!lunar) return { year, month, day };
  const hasOwnYear = !isStart && type === 'none';
  return { year: hasOwnYear ? lunar.year : year, month: Math.abs(lunar.month), day: lunar.day };
}

function cloudYearOf({ year }: DateTime, data: SpecialDateData | null, currentYear: number): number {
  if (!data) return year;
  if (isYearUnknown(data, currentYear)) return 0;
  return data.isLunar && data.hasKnownOriginYear(currentYear) ? data.originYear : year;
}

function isYearUnknown(data: SpecialDateData, currentYear: number): boolean {
  const hasYear = data.type === 'birthday' || data.type === 'anniversary';
  return hasYear && !data.hasKnownOriginYear(currentYear);
}

/** The solar date of a date in the cloud. A lunar one that does not exist is taken for a solar one. */
export function dateOfCloud(
  { year, month, day }: CloudDate,
  isLunar: boolean,
  isLeapMonth: boolean,
): DateTime {
  return (isLunar && lunarToSolar(year, month, day, isLeapMonth)) || DateTime.wall(year, month, day);
}

/** "yyyyMMdd"; nothing for other texts. */
export function readCompactDate(value: unknown): readonly DateTime[] {
  const [, year, month, day] = /^(\d{4})(\d\d)(\d\d)$/.exec(String(value)) ?? [];
  return day ? [DateTime.wall(Number(year), Number(month), Number(day))] : [];
}
