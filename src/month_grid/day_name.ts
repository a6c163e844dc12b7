import type { DayLunarInfo } from '../calendar_core/festivals/day_labels.ts';
import { formatCalendarDateLabel, toPickedDate } from '../calendar_core/lunar/picked_date.ts';

/** What a screen reader says of a day: 2025年10月1日 星期三，国庆节，休 */
export function dayName({ date, label, badge }: DayLunarInfo): string {
  const name = formatCalendarDateLabel(toPickedDate(date), { prefix: false, weekday: true });
  return [name, label, badge].filter(part => part !== '').join('，');
}
