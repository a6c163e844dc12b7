/*
 * Checks RRULE texts in two ways. The first table compares the text alone, for plain rules, ends
 * and zones. The second takes days that some months lack and also compares what the text means:
 * rrule-temporal and the app's own parser must both read from it the days that the app's expander
 * finds for the rule.
 */
import { RRuleTemporal } from 'rrule-temporal';
import { expect, test } from 'vitest';
import { isHeldByRrule } from '../../../calendar_core/ics/month_days.ts';
import { RecurrenceRule } from '../../../calendar_core/recurrence/recurrence_rule.ts';
import { at, seriesContext } from '../../../events/series/fixtures/series.ts';
import { parseRruleText } from '../read/rrule_text.ts';
import { writeIcsRecurrenceRule } from './rule_text.ts';

const start = at('2026-03-02T09:00');
/**
 * Shanghai is eight hours ahead of UTC, so an end at 23:59:59 on 31 December is written as
 * 15:59:59Z.
 */
const timed = { start, startTimezone: 'Asia/Shanghai', startTimezoneDefinition: null, allDay: false };
const until = at('2026-12-31');
const noEnd = { end: null, endTimezone: null, endTimezoneDefinition: null, exDates: null, specialData: null };

// Daily rules drop byWeekdays, and until wins over count. The workday filter replaces the rhythm
// altogether: every third day becomes Monday to Friday, without INTERVAL. The yearly last Friday
// takes its month from the start in March.
test.each<[ConstructorParameters<typeof RecurrenceRule>[0], Partial<typeof timed>, string]>([
  [{ frequency: 'daily', interval: 2, byWeekdays: ['mo'], count: 3 }, {}, 'FREQ=DAILY;INTERVAL=2;COUNT=3'],
  [{ frequency: 'weekly', byWeekdays: ['mo', 'we'], weekStart: 'su' }, {}, 'FREQ=WEEKLY;BYDAY=MO,WE;WKST=SU'],
  [
    { frequency: 'monthly', monthlyType: { type: 'MonthlyDay', days: [1, -1] } },
    {},
    'FREQ=MONTHLY;BYMONTHDAY=1,-1',
  ],
  [
    { frequency: 'yearly', monthlyType: { type: 'MonthlyWeekday', weekNumber: -1, weekday: 'fr' } },
    {},
    'FREQ=YEARLY;BYMONTH=3;BYDAY=-1FR',
  ],
  [{ frequency: 'yearly', byMonths: ['jan', 'dec'] }, {}, 'FREQ=YEARLY;BYMONTH=1,12'],
  [
    { frequency: 'daily', interval: 3, dateFilter: 'legalWorkday', until, count: 5 },
    {},
    'FREQ=WEEKLY;BYDAY=MO,TU,WE,TH,FR;WKST=MO;UNTIL=20261231T155959Z',
  ],
  [{ frequency: 'daily', until }, { allDay: true }, 'FREQ=DAILY;UNTIL=20261231'],
  [{ frequency: 'daily', until }, { startTimezone: '' }, 'FREQ=DAILY;UNTIL=20261231T235959'],
])('%o of %o is %s', (rule, fields, text) => {
  expect(writeIcsRecurrenceRule(new RecurrenceRule(rule), { ...timed, ...fields })).toBe(`RRULE:${text}`);
});

/** As many days as tell a rule from any other. */
const horizon = at('2034-01-01');

// A missing day moves to the last of its month. For the 30th, BYSETPOS=-1 picks the latest of 28,
// 29 and 30 that exists: 28 in a common February, 30 in March.
test.each<[string, ConstructorParameters<typeof RecurrenceRule>[0], string]>([
  ['2026-01-31', { frequency: 'monthly' }, 'FREQ=MONTHLY;BYMONTHDAY=-1'],
  ['2026-01-30', { frequency: 'monthly' }, 'FREQ=MONTHLY;BYMONTHDAY=28,29,30;BYSETPOS=-1'],
  [
    '2026-01-29',
    { frequency: 'monthly', interval: 2 },
    'FREQ=MONTHLY;INTERVAL=2;BYMONTHDAY=28,29;BYSETPOS=-1',
  ],
  [
    '2026-01-15',
    { frequency: 'monthly', monthlyType: { type: 'MonthlyDay', days: [31, 15] } },
    'FREQ=MONTHLY;BYMONTHDAY=-1,15',
  ],
  [
    '2026-01-15',
    { frequency: 'monthly', monthlyType: { type: 'MonthlyDay', days: [15, 30, 1] } },
    'FREQ=MONTHLY;BYMONTHDAY=1,15,28,29,30;BYSETPOS=1,2,-1',
  ],
  ['2026-03-31', { frequency: 'yearly', byMonths: ['mar'] }, 'FREQ=YEARLY;BYMONTH=3'],
  ['2026-01-31', { frequency: 'yearly', byMonths: ['jan', 'apr'] }, 'FREQ=YEARLY;BYMONTH=1,4;BYMONTHDAY=-1'],
  [
    '2026-01-30',
    { frequency: 'yearly', byMonths: ['jan', 'feb', 'mar'] },
    'FREQ=MONTHLY;BYMONTH=1,2,3;BYMONTHDAY=28,29,30;BYSETPOS=-1',
  ],
  ['2024-02-29', { frequency: 'yearly', byMonths: ['feb'] }, 'FREQ=YEARLY;BYYEARDAY=60'],
])('a day that not every month has, from %s on: %o', (day, fields, text) => {
  const rule = new RecurrenceRule(fields);
  const item = { ...timed, ...noEnd, start: at(`${day}T09:00`) };
  const daysOf = (recurrence: RecurrenceRule | null) =>
    seriesContext.expander
      .expandOccurrences({ ...item, recurrence }, item.start, horizon)
      .map(date => date.formatDateKey());
  const written = writeIcsRecurrenceRule(rule, item);
  expect(written).toBe(`RRULE:${text}`);
  // withPlainRepeats relies on this answer: on false it sends single events in place of the rule.
  expect(isHeldByRrule(rule, item.start)).toBe(true);
  const others = new RRuleTemporal({
    rruleString: `DTSTART;TZID=Asia/Shanghai:${day.replaceAll('-', '')}T090000\n${written}`,
  }).between(new Date('2020-01-01'), new Date('2034-01-01'));
  // The library counts DTSTART as the first day, while expandOccurrences leaves the start out, so
  // it is put in front.
  expect(others.map(date => date.toString().slice(0, 10))).toEqual([day, ...daysOf(rule)]);
  expect(daysOf(parseRruleText(written, item.start))).toEqual(daysOf(rule));
});

test('what no RRULE says is known', () => {
  // Both days come to the last of February. Taking the last two of 28, 29 and 30 would add 28
  // February in a leap year, where the rule means the 29th alone.
  const rule = new RecurrenceRule({
    frequency: 'monthly',
    monthlyType: { type: 'MonthlyDay', days: [29, 30] },
  });
  expect(isHeldByRrule(rule, start)).toBe(false);
});
