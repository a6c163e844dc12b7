/*
 * Checks the lines shown under a reminder's title for beginnings before, at and after one fixed
 * moment. Each row gives a start and the lines expected.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { utcRules } from '../../base/time/zone_rules.ts';
import { reminderLines } from './reminder_lines.ts';

const hour = 3_600_000;
/** A Thursday. */
const now = DateTime.utc(2026, 6, 18, 10, 50);

// The second line appears only under twelve hours or from a week on. For an end the length is
// added first: 10:05 plus one hour is 11:05, which is 15 minutes after 10:50.
test.each<[string, DateTime, { isAllDay?: boolean; isEnd?: boolean; place?: string }, string[]]>([
  [
    'soon',
    now.with({ hour: 11, minute: 0 }),
    { place: '三楼\n会议室 ' },
    ['今天 11:00 · 三楼 会议室', '10分钟后开始'],
  ],
  ['at its start', now, {}, ['今天 10:50', '现在开始']],
  ['in some hours', now.with({ hour: 12, minute: 20 }), {}, ['今天 12:20', '1小时30分钟后开始']],
  ['a day ahead', now.addDays(1), {}, ['明天 10:50']],
  ['a week ahead', now.addDays(7).date, { isAllDay: true }, ['6月25日 周四', '7天后']],
  ['on its day', now.date, { isAllDay: true, place: '外婆家' }, ['今天 · 外婆家']],
  ['put off until after its start', now.with({ minute: 45 }), {}, ['今天 10:45', '5分钟前开始']],
  ['before its end', now.with({ hour: 10, minute: 5 }), { isEnd: true }, ['今天 10:05', '15分钟后结束']],
  ['days later', now.addDays(-3), {}, ['6月15日 周一 10:50']],
])('a reminder that is told %s', (_, start, { isAllDay = false, isEnd = false, place = '' }, expected) => {
  // The start is passed as a wall clock reading, which the UTC rules below turn into the same
  // instant.
  const begin = { time: start.asWall().reading, reading: null, isAllDay, isEnd, length: hour };
  expect(reminderLines({ body: place, begin }, now.instant, utcRules)).toEqual(expected);
});
