import type { DateTime } from '../../base/time/date_time.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import { LunarDate } from '../../calendar_core/lunar/lunar_date.ts';

const greetings = [
  [5, '深夜好'],
  [11, '早上好'],
  [14, '中午好'],
  [18, '下午好'],
] as const;

/** A greeting with the lunar day: "早上好 · 农历十一月廿九" */
export function greetingAt(time: DateTime): string {
  const greeting = greetings.find(([end]) => time.hour < end)?.[1] ?? '晚上好';
  const lunarDay = LunarDate.fromSolar(time.date)?.monthDayText;
  return lunarDay ? `${greeting} · 农历${lunarDay}` : greeting;
}

/** The title of a day: "1月6日  星期三" */
export function dayTitle({ month, day, weekday }: DateTime): string {
  return `${month}月${day}日  ${weekdayLabel(weekday, '星期')}`;
}
