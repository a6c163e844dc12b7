import type { DateTime } from '../../base/time/date_time.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import { LunarDate } from '../../calendar_core/lunar/lunar_date.ts';

/** "星期三 · 农历三月廿六". Days that the lunar calendar does not reach have their weekday alone. */
export function weekdayAndLunarDay(date: DateTime): string {
  return joined(weekdayLabel(date.weekday, '星期'), '农历', date);
}

/** "周三 · 三月廿六" */
export function shortWeekdayAndLunarDay(date: DateTime): string {
  return joined(weekdayLabel(date.weekday, '周'), '', date);
}

function joined(weekday: string, prefix: string, date: DateTime): string {
  const lunarDay = LunarDate.fromSolar(date)?.monthDayText;
  return lunarDay ? `${weekday} · ${prefix}${lunarDay}` : weekday;
}
