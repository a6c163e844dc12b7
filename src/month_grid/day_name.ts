import { fullDayText } from '../calendar_core/days/date_texts.ts';
import type { DayLunarInfo } from '../calendar_core/festivals/day_labels.ts';

/** What a screen reader says of a day: 2025年10月1日 星期三，国庆节，休 */
export function dayName({ date, label, badge }: DayLunarInfo): string {
  const name = fullDayText(date);
  return [name, label, badge].filter(part => part !== '').join('，');
}
