import { fullDayText } from '../calendar_core/days/date_texts.ts';
import type { DayLunarInfo } from '../calendar_core/festivals/day_labels.ts';

/** What a screen reader says of a day: 2025年10月1日 星期三，国庆节，休，3项 */
export function dayName({ date, label, badge }: DayLunarInfo, itemCount = 0): string {
  const items = itemCount > 0 ? `${itemCount}项` : '';
  return [fullDayText(date), label, badge, items].filter(part => part !== '').join('，');
}
