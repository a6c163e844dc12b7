import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { HolidayItem } from '../../calendar_core/festivals/holiday_item.ts';
import { buildHolidayPrompts } from './holiday_prompts.ts';

const enable = true;
const labourDay = new HolidayItem({ name: '国际劳动节', shortName: '五一', month: 5, day: 1, enable });
const midAutumn = new HolidayItem({
  name: '中秋节',
  shortName: '中秋',
  type: 'lunar',
  month: 8,
  day: 15,
  enable,
});
const nationalDay = new HolidayItem({ name: '国庆节', shortName: '国庆', month: 10, day: 1, enable });
const arborDay = new HolidayItem({ name: '植树节', shortName: '植树节', month: 3, day: 12, enable });
const all = [nationalDay, arborDay, midAutumn, labourDay];

test.each([
  [[2027, 1, 6], all, '劳动节怎么拼假，最多能休几天', '今年劳动节是哪天'],
  [[2027, 5, 1], all, '劳动节怎么拼假，最多能休几天', '今年劳动节是哪天'],
  [[2027, 10, 2], all, '劳动节怎么拼假，最多能休几天', '明年劳动节是哪天'],
  // In 2027 it is on 15 September, 16 days before 国庆节; in 2028 on 3 October.
  [[2027, 9, 1], all, '中秋怎么拼假，最多能休几天', '今年中秋是哪天'],
  [[2026, 9, 1], all, '中秋、国庆连休怎么拼？最多能休几天', '今年中秋是哪天'],
  [[2027, 1, 6], [arborDay], '下一个节假日怎么拼假，最多能休几天', '下一个节假日是哪天'],
  [
    [2027, 1, 6],
    [labourDay.copyWith({ enable: false })],
    '下一个节假日怎么拼假，最多能休几天',
    '下一个节假日是哪天',
  ],
] as const)('on %j', ([year, month, day], holidays, leave, date) => {
  expect(buildHolidayPrompts(holidays, DateTime.wall(year, month, day))).toMatchObject({ leave, date });
});
