import { LunarDate } from '../../calendar_core/lunar/lunar_date.ts';
import type { RepeatingItem } from '../../calendar_core/recurrence/repeating_item.ts';
import type { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';

/**
 * What a form stores of its lunar dates. They follow from the dates themselves: a leap month that was picked for one year
 * is not there in the next.
 */
export function lunarRepeatSpec({
  start,
  end,
  recurrence,
  specialData,
}: Pick<RepeatingItem, 'start' | 'end' | 'recurrence' | 'specialData'>): SpecialDateData | null {
  if (!start || !specialData?.isLunar) return specialData;
  const until = recurrence?.until?.toDeviceTime();
  const lastMonth = (until && LunarDate.fromSolar(until)?.month) ?? 0;
  const spec = specialData.copyWith({ repeatEndLeapMonth: lastMonth < 0 }).forOccurrence(start, end);
  // 除夕 stays the 30th in a year whose last month has only 29 days.
  const isCutShort = specialData.lunarDay === 30 && LunarDate.fromSolar(start.addDays(1))?.day === 1;
  return isCutShort ? spec.copyWith({ lunarDay: 30 }) : spec;
}
