/*
 * Checks the one-line summary for small widgets at a fixed noon, 18 June 2025: which entries drop
 * out, how days are worded and where the text stops.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { type SummaryEntry, upcomingSummaryText } from './upcoming_summary_text.ts';

const now = DateTime.wall(2025, 6, 18, 12);

function entry(title: string, day: number, fields: Partial<SummaryEntry> = {}): SummaryEntry {
  // By default an entry lasts one day: 20250600 + 18 gives 20250618. `fields` comes last, so a row
  // can set a later `lastDate` or an end.
  return { title, year: 2025, month: 6, day, lastDate: 20250600 + day, endMs: null, ...fields };
}

test.each<[string, SummaryEntry[], string]>([
  ['nothing', [entry('昨天', 17)], ''],
  [
    'only the first two days, each title once',
    [
      entry('晨会', 18),
      entry('晨会', 18),
      entry('午餐', 18),
      entry('生日', 20),
      entry('晨会', 23),
      entry('旅行', 24),
    ],
    '今天：晨会、午餐  后天：生日',
  ],
  ['what goes on is today', [entry('旅行', 16, { lastDate: 20250619 })], '今天：旅行'],
  [
    'what has ended today',
    [entry('晨会', 18, { endMs: now.instant }), entry('假期', 18), entry('散步', 21)],
    '今天：假期  3天后：散步',
  ],
  [
    'twenty titles',
    Array.from({ length: 30 }, (_, index) => entry(`${index}`, 18)),
    `今天：${Array.from({ length: 20 }, (_, index) => index).join('、')}`,
  ],
])('%s', (_, entries, text) => {
  expect(upcomingSummaryText(entries, now, { hidesEnded: true })).toBe(text);
});
