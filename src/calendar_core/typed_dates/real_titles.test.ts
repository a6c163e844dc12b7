/*
 * Runs titles through `recogniseDateText` against fixed clocks and checks what comes out. The
 * fixture table is compared whole: `rowOf` rebuilds each row from its title alone, by way of
 * `typedDates` and `stripRecognisedTokens`. The other tests state their clock, term or device zone
 * beside the titles and look at the start, the zone or the spans. The last one counts regular
 * expression runs instead of dates.
 */
import { expect, test, vi } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { setDeviceTimeZone } from '../../base/time/device_zone.ts';
import { describeRecurrenceRule } from '../../events/texts/repeat_text.ts';
import { findZone } from '../time/zone_database.ts';
import table from './fixtures/real_titles.tsv?raw';
import { typedDates } from './form_dates.ts';
import { recogniseDateText } from './recognise_date_text.ts';
import { stripRecognisedTokens } from './strip_recognised_tokens.ts';

/**
 * A Wednesday. The days in the table hold only for this moment, and `rowOf` cuts off its year, so
 * a day in another year keeps its year in the row.
 */
const now = DateTime.wall(2026, 5, 13, 10);
const rows = table.split('\n').filter(line => line !== '' && !line.startsWith('#'));

// Only the first column is input; the columns behind it are what `rowOf` has to arrive at. A title
// without dates must stand in the table alone, without tabs.
test('titles as people write them', () => {
  expect(rows.map(row => rowOf(row.split('\t')[0] ?? ''))).toEqual(rows);
});

// Each row is the clock, the title and the start expected. The clock is part of the case: 每天早上7点
// begins on the same day at 06:00, but on the next day at 19:00.
test.each<[string, string, string]>([
  // The clocks of New York go back that night.
  ['2025-11-01 23:30', '后天', '2025-11-03 00:00'],
  ['2025-11-01 23:30', '两周后', '2025-11-15 00:00'],
  ['2025-05-14 23:30', '半小时后', '2025-05-15 00:00'],
  ['2026-03-05 10:00', '3月5日', '2026-03-05 00:00'],
  ['2026-05-10 10:00', '每月1、15号', '2026-05-15 20:00'],
  ['2026-05-20 10:00', '每月1、15号', '2026-06-01 20:00'],
  ['2026-04-20 10:00', '每月31号', '2026-04-30 20:00'],
  ['2026-12-20 10:00', '5号', '2027-01-05 00:00'],
  ['2026-12-20 10:00', '下个月31号', '2027-01-31 00:00'],
  ['2026-05-17 10:00', '周末', '2026-05-17 00:00'],
  ['2026-05-17 10:00', '下周一', '2026-05-18 00:00'],
  ['2026-05-13 10:00', '2月29日', '2028-02-29 00:00'],
  // The next time that is still to come.
  ['2026-05-13 19:00', '每天早上7点', '2026-05-14 07:00'],
  ['2026-05-13 06:00', '每天早上7点', '2026-05-13 07:00'],
  ['2026-05-15 19:00', '工作日早上7点', '2026-05-18 07:00'],
  ['2026-05-13 15:00', '早上8点开会', '2026-05-14 08:00'],
  ['2026-05-13 15:00', '8点看电影', '2026-05-13 20:00'],
  ['2026-05-13 15:00', '今天9点网课', '2026-05-13 21:00'],
  ['2026-05-13 15:00', '周三上午10点钢琴课', '2026-05-20 10:00'],
  ['2026-05-13 15:30', '下午3点开会', '2026-05-13 15:00'],
  ['2026-05-13 01:00', '3点看球', '2026-05-13 03:00'],
  ['2026-05-13 01:00', '明天3点开会', '2026-05-14 15:00'],
  // A series has one hour, whenever it is typed.
  ['2026-05-13 13:30', '每天8点吃药', '2026-05-14 08:00'],
  ['2026-05-13 20:30', '每周三7点游泳', '2026-05-20 07:00'],
  ['2026-05-13 13:30', '工作日8点到5点上班', '2026-05-14 08:00'],
  ['2026-05-13 20:30', '每天9点睡觉', '2026-05-13 21:00'],
  ['2026-05-13 13:30', '每天7点接孩子', '2026-05-13 19:00'],
  ['2026-05-13 13:30', '每天9点给孩子洗澡', '2026-05-13 21:00'],
  ['2026-05-13 13:30', '周六8点写作业', '2026-05-16 08:00'],
  ['2026-05-13 13:30', '6点的高铁', '2026-05-13 18:00'],
  ['2026-05-13 13:30', '6点20的高铁', '2026-05-13 18:20'],
  ['2026-05-13 19:30', '6点20的高铁', '2026-05-14 06:20'],
  ['2026-05-13 21:30', '6点叫醒我', '2026-05-14 06:00'],
  // With 提醒我, the next such hour is meant.
  ['2026-05-13 20:30', '9点半提醒我关热水器', '2026-05-13 21:30'],
  ['2026-05-13 20:30', '8点提醒我打卡', '2026-05-14 08:00'],
  ['2026-05-13 20:30', '9点半提醒我去银行', '2026-05-14 09:30'],
  ['2026-05-13 20:30', '9点开会', '2026-05-14 09:00'],
  ['2026-05-13 13:30', '12点提醒我吃饭', '2026-05-14 12:00'],
  ['2026-05-13 13:30', '10点提醒我开周会', '2026-05-14 10:00'],
])('at %s, %s is %s', (typedAt, title, start) => {
  // The ISO text is cut behind the minutes and its T becomes a blank, so an expected start is
  // written like 2026-05-13 20:00.
  const { result } = recogniseDateText(title, DateTime.parse(typedAt) ?? now);
  expect(result.start?.toIso().slice(0, 16).replace('T', ' ')).toBe(start);
});

test.each<[title: string, start: string | undefined, today?: string]>([
  ['第8周周三下午2点交教案', '2026-04-22T14:00'],
  ['交教案 第8周的周三', '2026-04-22T00:00'],
  ['第1周周三交教案', undefined],
  ['双周周三下午4点足球', '2026-03-25T16:00'],
  ['单周周一下午3点升旗', '2026-03-16T15:00'],
  ['双周周三下午4点足球', '2026-03-11T16:00', '2026-02-03'],
  ['妹妹双周周三下午4点足球', '2026-03-25T16:00'],
])('in a term, %s is on %s', (title, start, today = '2026-03-13') => {
  // The Monday of week 1. 第8周 begins 7 × 7 = 49 days later, on 20 April, so its Wednesday is 22
  // April. The Wednesday of week 1 is 4 March, over by 13 March, so no start is expected. On 13
  // March the next Wednesday, the 18th, is in week 3, which is odd, so 双周周三 moves on to the 25th.
  const firstWeek = DateTime.wall(2026, 3, 2);
  const { result, spans } = recogniseDateText(title, DateTime.parse(today) ?? now, { firstWeek });
  expect(result.start?.toIso().slice(0, 16)).toBe(start);
  // No word is marked twice.
  expect(spans.filter((span, at) => span.start < (spans[at - 1]?.end ?? 0))).toEqual([]);
});

test.each([
  ['美西时间周五早上9点站会', '2026-05-15T09:00', 'America/Los_Angeles'],
  ['明天晚上8点北京时间直播', '2026-05-14T20:00', 'Asia/Shanghai'],
  // Without a day the next one is meant, whatever day it is there.
  ['东京时间10点半开会', '2026-05-14T10:30', 'Asia/Tokyo'],
  ['旧金山当地时间晚上8点叫醒Amy', '2026-05-12T20:00', 'America/Los_Angeles'],
  ['查北京时间 明天', '2026-05-14T00:00', null],
])('%s names a clock', (title, start, zone) => {
  // The device has to be in China for `now` to be 10:00 there. In San Francisco it is then 19:00
  // on 12 May, so 晚上8点 is still to come on the 12th; in Tokyo it is 11:00, so 10点半 is that of the
  // 14th.
  const china = findZone('Asia/Shanghai');
  if (china) setDeviceTimeZone(china);
  const { result } = recogniseDateText(title, now);
  expect([result.start?.toIso().slice(0, 16), result.startTimezone]).toEqual([start, zone]);
});

test('a text that nobody would call a title costs no more than its beginning', () => {
  const matches = vi.spyOn(RegExp.prototype, 'exec');
  const [costs, titles] = [new Set<number>(), new Set<number>()];
  for (const length of [2000, 200_000]) {
    // Both lengths are beyond what is read of a title, so both must cost the same number of `exec`
    // calls. The repeated part has five characters, which makes it exactly `length` long.
    const text = `明天3点${'下周三开会'.repeat(length / 5)}`;
    matches.mockClear();
    const { spans } = recogniseDateText(text, now);
    costs.add(matches.mock.calls.length);
    // Only the four characters of 明天3点 may be stripped, which leaves a difference of 0. The calls
    // are counted before this, so stripping does not add to them.
    titles.add(stripRecognisedTokens(text, spans).length - length);
  }
  expect([costs.size, ...titles]).toEqual([1, 0]);
});

/** A title as the table tells it: day, time, repeat, stored title. */
function rowOf(title: string): string {
  const words = recogniseDateText(title, now);
  const { start, end, allDay, recurrence, specialData } = typedDates(words);
  if (!start || !end) return title;
  // A night is told by its evening.
  const days = end.daysSince(start) > (allDay ? 0 : 1) ? [start, end] : [start];
  // A repeat shows its hours even when no word names them. Otherwise the hours stay out of the row
  // unless some span holds a time, so that hours filled in by default are not taken for typed
  // ones.
  const hasTime = recurrence !== null || words.spans.some(span => span.fields.includes('time'));
  const time = [start, end].map(moment => moment.toIso().slice(11, 16)).join('-');
  return [
    title,
    days.map(day => day.formatDateKey().replace('2026-', '')).join('..'),
    allDay ? '全天' : hasTime ? time : '',
    recurrence ? describeRecurrenceRule(recurrence, { start, specialData }) : '',
    stripRecognisedTokens(title, words.spans),
  ].join('\t');
}
