/*
 * Pins down the label of a zone, name and offset, for ids of many kinds.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../../base/time/date_time.ts';
import { zoneLabel } from './zone_labels.ts';

const winter = DateTime.wall(2027, 1, 4, 9);

// An id that is itself an offset is not followed by it again, and an unknown zone keeps its id.
// Etc/GMT+8 counts westwards, hence UTC-08:00.
test.each([
  ['Asia/Shanghai', '上海 (UTC+08:00)'],
  ['Asia/Kolkata', '加尔各答 (UTC+05:30)'],
  ['America/Argentina/Salta', '萨尔塔 (UTC-03:00)'],
  ['America/Argentina/Buenos_Aires', '布宜诺斯艾利斯 (UTC-03:00)'],
  ['China Standard Time', '上海 (UTC+08:00)'],
  ['Australia/Yancowinna', 'Yancowinna (UTC+10:30)'],
  ['UTC', '协调世界时 (UTC+00:00)'],
  ['Etc/GMT', '协调世界时 (UTC+00:00)'],
  ['Etc/GMT+8', 'UTC-08:00'],
  ['UTC-09:30', 'UTC-09:30'],
  ['Foo/New_Place', 'Foo/New_Place'],
])('names the zone %s', (zone, expected) => {
  expect(zoneLabel(zone, winter)).toBe(expected);
});

test('tells the offset of that day', () => {
  expect(zoneLabel('America/New_York', winter)).toBe('纽约 (UTC-05:00)');
  // Summer time is in force in July, an hour ahead of January.
  expect(zoneLabel('America/New_York', winter.with({ month: 7 }))).toBe('纽约 (UTC-04:00)');
  expect(zoneLabel('Asia/Tokyo', winter, { name: '系统默认时区' })).toBe('系统默认时区 (UTC+09:00)');
});
