/*
 * Checks the shares and texts of progress against worked-out dates around the turn of 2027 and the
 * end of February. The expected percentages are rounded down, so a period one minute short of its
 * end reads 99. The last test ties three calculations together: card, date card and side ring have
 * to give the same share for the same moment.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { type PickedDate, toPickedDate } from '../../calendar_core/lunar/picked_date.ts';
import { dateCardProgress } from './date_card_progress.ts';
import { type ProgressKind, percentText, progressLabels } from './progress_kinds.ts';
import { sideDateProgress } from './side_date_progress.ts';
import { timeProgressAt } from './time_progress.ts';

const life = { birthday: toPickedDate(DateTime.wall(1990, 1, 20)), targetAge: 79 };

const newYear = DateTime.wall(2027, 1, 1);

// 31 December 2026 is a Thursday, so with Monday as the first day the week is just under 4/7 over
// one minute before midnight, which reads 57. Seen as a past day it stands at 3/7, or 42, and 今日
// is left out although it is featured.
test.each<[string, DateTime, DateTime, ProgressKind, string]>([
  [
    'on the last day',
    newYear.addDays(-1),
    newYear.addDays(-1).with({ hour: 23, minute: 59 }),
    'year',
    '本年99 今日99 本周57 本月99 人生46',
  ],
  ['of yesterday', newYear.addDays(-1), newYear, 'day', '本周42 本月96 本年99 人生46'],
  ['on the first day', newYear, newYear.with({ minute: 1 }), 'life', '人生46 今日0 本周57 本月0 本年0'],
])('the progress on a date card %s', (_, date, now, featured, expected) => {
  const progress = [...dateCardProgress(date, { now, weekStart: 1, featured, life })];
  const texts = progress.map(([kind, value]) => progressLabels[kind] + Math.floor((value ?? 0) * 100));
  expect(texts.join(' ')).toBe(expected);
});

test.each<[DateTime, number, readonly string[]]>([
  // This day is a Monday.
  [DateTime.wall(2027, 3, 1), 1, ['0 余 24时0分', '0 余 7天', '0 余 31天', '16 余 306天', '47 目标 79 岁']],
  [
    DateTime.wall(2027, 3, 1, 0, 1),
    7,
    ['0 余 23时59分', '14 余 5天', '0 余 30天', '16 余 305天', '47 目标 79 岁'],
  ],
  [
    DateTime.wall(2027, 2, 28, 23, 59),
    7,
    ['99 余 0时1分', '14 余 6天', '99 余 0天', '16 余 306天', '47 目标 79 岁'],
  ],
])('what is over and what is left at %s', (now, weekStart, expected) => {
  // The expected order rests on the order in which `timeProgressAt` lists its keys.
  const progress = Object.values(timeProgressAt(now, weekStart, life));
  expect(progress.map(({ value, note }) => `${Math.floor((value ?? 0) * 100)} ${note}`)).toEqual(expected);
  expect(timeProgressAt(now, weekStart, { ...life, birthday: null }).life.value).toBeNull();
});

// On 1 January 2027 the birthday of 20 January is still ahead, so 2027 - 1990 - 1 gives 36 years.
test.each<[ProgressKind, DateTime, PickedDate | null, string]>([
  ['year', newYear, null, '0% 1/365'],
  ['year', DateTime.wall(2028, 12, 31), null, '99% 366/366'],
  ['week', DateTime.wall(2027, 1, 3), null, '0% 1/7'],
  ['day', newYear.addDays(-1), null, '100% 24/24'],
  ['day', newYear, null, '52% 12/24'],
  ['life', newYear, null, '0% 0/79'],
  ['life', newYear, life.birthday, '46% 36/79'],
])('the ring beside a date: %s on %s', (kind, date, birthday, expected) => {
  const now = newYear.with({ hour: 12, minute: 30 });
  const { progress, done, total } = sideDateProgress(date, { now, weekStart: 7, kind, birthday });
  expect(`${percentText(progress)} ${done}/${total}`).toBe(expected);
});

test('the share of a week, month or year is the same wherever it stands', () => {
  const now = DateTime.wall(2027, 2, 28, 17, 40);
  const card = timeProgressAt(now, 7, life);
  const details = dateCardProgress(now.date, { now, weekStart: 7, featured: 'day', life });
  // Life is left out because the side ring counts on a fixed 79 years and gives 0, not null,
  // without a birthday.
  for (const kind of ['day', 'week', 'month', 'year'] as const) {
    const { progress } = sideDateProgress(now.date, { now, weekStart: 7, kind, birthday: null });
    expect([kind, details.get(kind), progress]).toEqual([kind, card[kind].value, card[kind].value]);
  }
});
