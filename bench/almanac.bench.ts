import { DateTime } from '../src/base/time/date_time.ts';
import { DayAlmanac } from '../src/calendar_core/almanac/day_almanac.ts';
import { scanAuspiciousDays } from '../src/tools/almanac/scan_auspicious_days.ts';
import type { Bench } from './harness.ts';

const start = DateTime.wall(2027);

export const bench: Bench = async measure => {
  let day = start;
  await measure('黄历详情 of a day', () => {
    day = day.addDays(1);
    const almanac = DayAlmanac.forDate(day);
    return [almanac?.yi, almanac?.ji, almanac?.hours, almanac?.details];
  });
  await measure('the lucky days of two years', () => scanAuspiciousDays('嫁娶', start, start.addDays(730)));
};
