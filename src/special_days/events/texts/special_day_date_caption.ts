import type { DateTime } from '../../../base/time/date_time.ts';
import { weekdayLabel } from '../../../calendar_core/days/weeks.ts';
import { formatCalendarDateLabel, toPickedDate } from '../../../calendar_core/lunar/picked_date.ts';
import type { CalendarEvent } from '../../../events/model/calendar_event.ts';
import { pickedDateOf } from '../../../events/special_days/special_dates.ts';
import { describeRecurrenceRule } from '../../../events/texts/repeat_text.ts';

/** The date as the user has set it: 农历 1989年腊月廿四, 公历 5月3日. A countdown that repeats has its rule: 每周的五. */
export function specialDayDateCaption(item: CalendarEvent, currentYear: number): string {
  const { specialData: data, start, recurrence } = item;
  if (!data || !start) return '';
  if (data.type !== 'countdown') {
    return formatCalendarDateLabel(pickedDateOf(data, start), { year: data.hasKnownOriginYear(currentYear) });
  }
  if (recurrence) return describeRecurrenceRule(recurrence, item);
  return formatCalendarDateLabel(toPickedDate(item.deviceStart() ?? start, data.isLunar));
}

/** A date with its weekday: 公历 2027年1月31日  周日 */
export function dateWithWeekday(date: DateTime): string {
  return `${formatCalendarDateLabel(toPickedDate(date))}  ${weekdayLabel(date.weekday, '周')}`;
}
