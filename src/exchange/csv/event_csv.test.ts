/*
 * Checks that events survive the way into a CSV table and back, and that tables made elsewhere can
 * be read. The round trip takes an event through `eventsForCsv`, `encodeEventsCsv` and
 * `parseEventsCsv` and compares what then stands in the calendar, because a series may come back
 * in several parts. The words for repeat rules are tried apart from the table, in both directions.
 * The other tests give `parseEventsCsv` fixed texts, or look at the rows into which a series is
 * cut.
 */
import { expect, test } from 'vitest';
import { Month, Weekday } from '../../app_state/enumerations.ts';
import { SystemClock } from '../../base/time/clock.ts';
import type { MonthlyRule, RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { at, ruleOf, seriesContext } from '../../events/series/fixtures/series.ts';
import { collectCalendarExportEvents } from '../export/exported_events.ts';
import { generatedEvents } from '../ics/write/fixtures/generated_events.ts';
import { occurrencesAsEvents } from '../ics/write/plain_repeats.ts';
import { encodeEventsCsv, parseEventsCsv } from './event_csv.ts';
import { eventsForCsv } from './events_for_csv.ts';
import { describeRecurrenceForCsv, parseRecurrenceText } from './recurrence_text.ts';

const { expander } = seriesContext;
const days = { first: at('2021-02-15').epochDay, last: at('2021-12-31').epochDay };

/** What stands in the calendar on these days. */
function shownOf(events: readonly CalendarEvent[]): readonly string[] {
  // Each series is opened into single occurrences first, so that a series and the parts it was cut
  // into give the same list.
  const single = events.flatMap(event => occurrencesAsEvents(event, days, expander));
  return collectCalendarExportEvents(single, days, expander).map(event => {
    const { title, description, location, allDay } = event;
    // A row names no zone, so the device's wall time is what has to agree, not the zone of the
    // event.
    const times = [event.deviceStart(), event.deviceEnd()].map(time => time?.asWall().toIso());
    // A missing text and an empty one leave the same empty cell, so they count as equal.
    return JSON.stringify([times, title, description ?? '', location ?? '', allDay]);
  });
}

test('500 events come back with their texts, days and times', () => {
  // The events that differ are collected instead of counted, so that a failure prints them.
  const wrong = generatedEvents(500).filter(event => {
    const read = parseEventsCsv(encodeEventsCsv(eventsForCsv(event, days, seriesContext)));
    return String(shownOf(read.events)) !== String(shownOf([event]));
  });
  expect(wrong).toEqual([]);
});

test('all rules that the words can say come back', () => {
  const ends = [{}, { count: 1 }, { count: 6 }, { until: at('2026-12-31') }];
  const monthlyRules: readonly (MonthlyRule | null)[] = [
    null,
    { type: 'MonthlyDay', days: [15] },
    { type: 'MonthlyDay', days: [-1] },
    { type: 'MonthlyDay', days: [31, -1, 1, -31] },
    ...[1, 5, -1, -2].map(weekNumber => ({ type: 'MonthlyWeekday', weekNumber, weekday: 'su' }) as const),
  ];
  const weekdays = [null, ['we'], ['fr', 'mo'], Weekday.values] as const;
  const patterns: readonly Pick<RecurrenceRule, 'frequency'>[] = [
    { frequency: 'daily' },
    ...weekdays.map(byWeekdays => ({ frequency: 'weekly', byWeekdays }) as const),
    ...monthlyRules.map(monthlyType => ({ frequency: 'monthly', monthlyType }) as const),
    ...[null, ...Month.values].flatMap(month =>
      monthlyRules.map(
        monthlyType => ({ frequency: 'yearly', byMonths: month && [month], monthlyType }) as const,
      ),
    ),
  ];
  // One daily, 4 weekly, 8 monthly and 13 × 8 yearly patterns make 117; with 2 intervals and 4
  // ends that is 936 rules.
  const rules = patterns.flatMap(pattern =>
    [1, 12].flatMap(interval => ends.map(end => ruleOf({ ...pattern, interval, ...end }))),
  );
  expect(rules.map(rule => parseRecurrenceText(describeRecurrenceForCsv(rule)))).toEqual(rules);
});

test.each([
  ['单次', { frequency: 'daily', count: 1 }],
  ['每1天,共2次', { frequency: 'daily', count: 2 }],
  ['每2周一、三、五', { frequency: 'weekly', interval: 2, byWeekdays: ['mo', 'we', 'fr'] }],
  [
    '每1月15号、倒数第1天,共6次',
    { frequency: 'monthly', monthlyType: { type: 'MonthlyDay', days: [15, -1] }, count: 6 },
  ],
  [
    '每1年3月第2个周日,直到2026-12-31',
    {
      frequency: 'yearly',
      byMonths: ['mar'],
      monthlyType: { type: 'MonthlyWeekday', weekNumber: 2, weekday: 'su' },
      until: at('2026-12-31'),
    },
  ],
] as const)('the words of a rule: %s', (text, rule) => {
  // This pins the wording itself. The round trip above would still pass if writer and reader
  // changed together.
  expect(describeRecurrenceForCsv(ruleOf(rule))).toBe(text);
});

test.each([
  ['每2周一、、三', { frequency: 'weekly', interval: 2, byWeekdays: ['mo', 'we'] }],
  ['每1年13月5号', { frequency: 'yearly', monthlyType: { type: 'MonthlyDay', days: [5] } }],
  [' 每0月 40号、2号 , 共 x 次', { frequency: 'monthly', monthlyType: { type: 'MonthlyDay', days: [2] } }],
  ['每1周八', null],
  ['每周一', null],
  [`每${'9'.repeat(400)}天`, null],
  ['', null],
] as const)('the rule of %j, as others may write it', (text, rule) => {
  // An empty name between two 、 is skipped, and month 13 is dropped while its day stays. Interval
  // 0, day 40 and an unreadable count give the same rule as if they had been left out. An unknown
  // weekday, a missing number or one of more than nine digits makes the whole text no rule.
  expect(parseRecurrenceText(text)).toEqual(rule && ruleOf(rule));
});

test('a table that was made by hand', () => {
  // The columns stand in another order under mixed names, and the description is taken from 描述
  // although 备注 is there too. The row without a day and the one without a title give no event.
  const text = [
    '循环,备注,title,全天,start,结束时间,描述',
    'FREQ=WEEKLY;BYDAY=MO,-,周会,否,2027/1/4 9:30,2027-01-04 10:00,"第一行',
    '第二行"',
    ',,交房租,TRUE,27年1月1日,,',
    ',,没有日期,,明天,,',
    ',,,,2027-01-01,,',
    '',
  ];
  // The mark in front goes away with `trimStart`, since JavaScript counts U+FEFF as white space.
  const { events } = parseEventsCsv(`\ufeff${text.join('\r\n')}`, { categoryId: 'home' });
  expect(
    events.map(({ title, start, end, allDay, description, recurrence, categoryId }) => [
      ...[title, start?.toIso(), end?.toIso(), allDay, description, recurrence?.byWeekdays, categoryId],
    ]),
  ).toEqual([
    ['周会', '2027-01-04T09:30:00.000', '2027-01-04T10:00:00.000', false, '第一行\r\n第二行', ['mo'], 'home'],
    ['交房租', '2027-01-01T00:00:00.000', '2027-01-01T00:00:00.000', true, null, undefined, 'home'],
  ]);
  // Headings alone are a valid table without events; only a text without the needed headings is
  // refused.
  expect(parseEventsCsv('标题,开始时间').events).toEqual([]);
  expect(() => parseEventsCsv('')).toThrow('缺少必要的列：标题/title 或 开始时间/start，无法导入。');
});

test.each([
  [
    '标题,开始日期,开始时间,结束日期,结束时间\n评审,2027/1/5,9:30,2027/1/5,11:00',
    '评审 2027-01-05T09:30 2027-01-05T11:00 -',
  ],
  [
    '"主题","开始日期","开始时间","结束日期","结束时间","全天事件","提醒日期","提醒时间","地点"\n"年会","2027/1/15","0:00:00","2027/1/17","0:00:00","True","2027/1/14","18:00:00","三亚"',
    '年会 2027-01-15 2027-01-16 三亚',
  ],
  [
    'Subject,Start Date,Start Time,End Date,End Time,All Day Event,Location\nLunch,13/01/2027,12:30 PM,13/01/2027,1:30 PM,False,Cafe\nLate,01/02/2027,12:05 AM,,,,',
    'Lunch 2027-01-13T12:30 2027-01-13T13:30 Cafe; Late 2027-02-01T00:05 2027-02-01T00:05 -',
  ],
  [
    '二班课表,,,\n日期,时间,课程名称,教室\n2027年3月5日 星期五,08:00-09:40,高等数学,教一101\n20270306,下午2点半,实验,\n3月7日,22:00-1:30,观星,',
    '高等数学 2027-03-05T08:00 2027-03-05T09:40 教一101; 实验 2027-03-06T14:30 2027-03-06T14:30 -; 观星 YEAR-03-07T22:00 YEAR-03-08T01:30 -',
  ],
  [
    '活动,日期\n运动会,2027.4.23\n作废,2027.4.31\n五一,2027年5月1日至2027年5月5日',
    '运动会 2027-04-23 2027-04-23 -; 五一 2027-05-01 2027-05-05 -',
  ],
])('tables of other programs, whatever they call their columns: %s', (text, expected) => {
  // Ten characters of the ISO text are the date, sixteen go on to the minutes. The whole-day 年会
  // ends on the 16th because its file names the midnight of the 17th, and 13/01/2027 makes
  // 01/02/2027 the first of February.
  const shown = parseEventsCsv(text).events.map(({ title, start, end, allDay, location }) =>
    [title, ...[start, end].map(time => time?.toIso().slice(0, allDay ? 10 : 16)), location ?? '-'].join(' '),
  );
  // 3月7日 has no year and gets the current one, so the expected text must take it from the clock
  // too.
  expect(shown.join('; ')).toBe(expected.replaceAll('YEAR', String(new SystemClock().today.year)));
});

// Whatever `csvTextField` puts around such a title has to come off again on reading.
test.each(['-1', '=SUM(A1)', "'=1", '"甲",乙', '＋'])('the title %s comes back letter by letter', title => {
  const { events } = parseEventsCsv(encodeEventsCsv([new CalendarEvent({ title, start: at('2027-01-01') })]));
  expect(events[0]?.title).toBe(title);
});

test('a cancelled day parts a series, and a rule without words leaves day by day', () => {
  const rowsOf = (fields: Partial<CalendarEvent>) => {
    const event = new CalendarEvent({ start: at('2021-12-06T09:00'), ...fields });
    return eventsForCsv(event, days, seriesContext).map(({ start, recurrence }) => [
      start?.formatDateKey(),
      recurrence && describeRecurrenceForCsv(recurrence),
    ]);
  };
  const weekly = ruleOf({ frequency: 'weekly', count: 4 });
  // The count of 4 means December 6, 13, 20 and 27. With the 13th cancelled, the first part stops
  // the day before it and the second keeps the 2 that are left.
  expect(rowsOf({ recurrence: weekly, exDates: [at('2021-12-13T09:00')] })).toEqual([
    ['2021-12-06', '每1周,直到2021-12-12'],
    ['2021-12-20', '每1周,共2次'],
  ]);
  // The words name one month only, so this rule would be read back as another. Its single
  // occurrence within `days` stands alone, without a rule.
  expect(rowsOf({ recurrence: ruleOf({ frequency: 'yearly', byMonths: ['jan', 'dec'] }) })).toEqual([
    ['2021-12-06', null],
  ]);
});
