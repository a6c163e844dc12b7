import type { DateTime } from '../base/time/date_time.ts';
import { deviceTimeZone } from '../base/time/device_zone.ts';
import { weekdayLabel } from '../calendar_core/days/weeks.ts';
import { LunarDate } from '../calendar_core/lunar/lunar_date.ts';

/** 2026-02-17 09:05:00 星期二 农历正月初一 (CST): what the service takes for now. */
export function describeTodayForAi(now: DateTime): string {
  const lunar = LunarDate.fromSolar(now);
  const zone = deviceTimeZone().entryAt(now.instant).abbreviation;
  const parts = [
    now.toIso().slice(0, 19).replace('T', ' '),
    weekdayLabel(now.weekday, '星期'),
    ...(lunar ? [`农历${lunar.monthDayText}`] : []),
    `(${zone})`,
  ];
  return parts.join(' ');
}
