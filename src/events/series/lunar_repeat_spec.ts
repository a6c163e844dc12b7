import { LunarDate } from '../../calendar_core/lunar/lunar_date.ts';
import type { RepeatingItem } from '../../calendar_core/recurrence/repeating_item.ts';
import type { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';

/**
 * What a form stores of its lunar dates. They follow from the dates themselves: a leap month that was picked for one year
 * is not there in the next.
 */
export function lunarRepeatSpec(item: Omit<RepeatingItem, 'exDates'>): SpecialDateData | null {
  const { start, end, recurrence, specialData } = item;
  if (!start || !specialData?.isLunar) return specialData;
  const until = recurrence?.until?.toDeviceTime();
  const lastMonth = (until && LunarDate.fromSolar(until)?.month) ?? 0;
  return specialData.copyWith({ repeatEndLeapMonth: lastMonth < 0 }).forOccurrence(start, end);
}
