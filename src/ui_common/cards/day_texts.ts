import type { DateTime } from '../../base/time/date_time.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import { LunarDate } from '../../calendar_core/lunar/lunar_date.ts';

/** Weekday and lunar date: "星期三 · 农历三月廿六". Days that the lunar calendar does not reach have their weekday alone. */
export function weekdayAndLunarDay(date: DateTime): string {
  const weekday = weekdayLabel(date.weekday, '星期');
  const lunarDay = LunarDate.fromSolar(date)?.monthDayText;
  return lunarDay ? `${weekday} · 农历${lunarDay}` : weekday;
}
