/*
 * Checks that CustomRepeatEditorState turns a rule into a draft and builds a rule from it again
 * without losing what the editor cannot show. The tests change the draft through the state's
 * methods and read the outcome from rule, which is put together anew on each access. They also
 * cover the defaults taken from the item's start, the end of a series and the number field.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { StatutoryDayTable } from '../../calendar_core/days/statutory_day_table.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { CustomRepeatEditorState, type CustomRepeatOptions } from './custom_repeat_editor.ts';
import { steppedNumber } from './repeat_number_stepper.ts';

type Rule = ConstructorParameters<typeof RecurrenceRule>[0];

const statutoryDays = new StatutoryDayTable();
/**
 * The 30th lies in the fifth week, since 30 / 7 rounds up to 5, and that counts as the last week,
 * -1.
 */
const wednesday = DateTime.wall(2026, 12, 30, 9);

/**
 * A null rule stays null, so that the draft is filled from the start instead.
 */
function edit(rule: Rule | null, options: Partial<CustomRepeatOptions> = {}) {
  return new CustomRepeatEditorState({
    rule: rule && new RecurrenceRule(rule),
    start: wednesday,
    statutoryDays,
    ...options,
  });
}

const months = ['mar', 'sep'] as const;
const filtered = { frequency: 'daily', dateFilter: 'legalWorkday' } as const;

test.each<[string, Rule]>([
  ['months of a year', { frequency: 'yearly', byMonths: months, weekStart: 'su' }],
  ['a workday rule', filtered],
  ['the day of the start', { frequency: 'monthly' }],
  ['the last day but one', { frequency: 'monthly', monthlyType: { type: 'MonthlyDay', days: [-2] } }],
  [
    'the last Friday but one',
    { frequency: 'monthly', monthlyType: { type: 'MonthlyWeekday', weekNumber: -2, weekday: 'fr' } },
  ],
  ['a moment as its end', { frequency: 'weekly', until: DateTime.utc(2027, 6, 30, 15, 59) }],
  ['more times than can be picked', { frequency: 'daily', count: 1500 }],
])('gives a rule back as it came: %s', (_, rule) => {
  expect(edit(rule).rule).toEqual(new RecurrenceRule(rule));
});

test('what is not shown goes with its frequency, and comes back with it', () => {
  const editor = edit({ frequency: 'yearly', byMonths: months });
  editor.change({ frequency: 'daily', interval: 3 });
  // The months belong to the yearly rule that was given. For another frequency the rule is built
  // from an empty one, and the given rule serves again once its frequency returns.
  expect(editor.rule).toEqual(new RecurrenceRule({ frequency: 'daily', interval: 3 }));
  editor.change({ frequency: 'yearly', interval: 1 });
  expect(editor.rule.byMonths).toEqual(months);
});

// January 8 is in the second week, as 8 / 7 rounds up to 2. In the lunar case only the day number
// differs; week and weekday still follow the ordinary calendar.
test.each([
  [DateTime.wall(2027, 1, 8), false, [8], 2, 'fr'],
  // 腊月初一
  [DateTime.wall(2027, 1, 8), true, [1], 2, 'fr'],
  [wednesday, false, [30], -1, 'we'],
] as const)('a new rule has the days of its start: %s', (start, isLunar, days, weekNumber, weekday) => {
  const editor = edit(null, { start, isLunar });
  editor.change({ frequency: 'monthly', interval: 2 });
  expect(editor.rule.monthlyType).toEqual({ type: 'MonthlyDay', days });
  editor.change({ isByDate: false });
  expect(editor.rule.monthlyType).toEqual({ type: 'MonthlyWeekday', weekNumber, weekday });
});

test('days are kept in the order of their choice, and the last one stays', () => {
  const editor = edit(null);
  editor.change({ frequency: 'monthly' });
  // The draft begins with the 30th of the start. Adding 15 and -1 gives [30, 15, -1], and the
  // second 30 takes the first away.
  for (const day of [15, -1, 30]) editor.toggleMonthDay(day);
  expect(editor.rule.monthlyType).toEqual({ type: 'MonthlyDay', days: [15, -1] });

  editor.change({ isByDate: false });
  editor.chooseWeek(5);
  // Week 5 is stored as -1 and shown as 5 again.
  expect(editor.rule.monthlyType).toEqual({ type: 'MonthlyWeekday', weekNumber: -1, weekday: 'we' });
  expect(editor.shownWeekNumber).toBe(5);

  editor.change({ frequency: 'weekly' });
  expect(editor.rule.byWeekdays).toBeNull();
  editor.toggleWeekday('tu');
  // The first call adds Tuesday; the second would leave no day at all, so it changes nothing.
  editor.toggleWeekday('tu');
  expect(editor.rule.byWeekdays).toEqual(['tu']);
});

test('who comes to set a count finds it switched on, and a date of the end is not lost', () => {
  const until = DateTime.wall(2027, 6, 30);
  const editor = edit({ frequency: 'daily', until }, { startWithCountEnd: true });
  // The rule came without a count, so it begins at 1. The date stays in the draft and is only left
  // out of the rule.
  expect(editor.rule).toMatchObject({ count: 1, until: null });
  editor.change({ end: 'until' });
  expect(editor.rule).toMatchObject({ count: null, until });
});

test('the picker of the last day begins with that of the item, or today', () => {
  // A start 30 days ago gives today, and a start in 30 days gives that day.
  const ends = [-30, 0, 30].map(days => {
    const start = wednesday.addDays(days).with({ hour: 9 });
    return edit(null, { start }).proposedEnd(wednesday.date).daysSince(wednesday);
  });
  expect(ends).toEqual([0, 0, 30]);
});

test('skips what suits the days, and nothing in outside calendars', () => {
  const weekend = { frequency: 'weekly', byWeekdays: ['sa', 'su'], skipHolidays: true } as const;
  // On a series of weekends, skipping holidays gives way to skipping adjusted workdays.
  expect(edit(weekend).rule).toMatchObject({ skipHolidays: false, skipAdjustedWorkdays: true });
  const outside = edit(weekend, { smartSkipEnabled: false }).rule;
  expect(outside).toMatchObject({ skipHolidays: false, skipAdjustedWorkdays: false });
});

test.each([
  ['', 1],
  ['0', 1],
  ['１２', 12],
  ['5000', 999],
])('the text "%s" in a number field counts as %i', (text, number) => {
  // The second argument is the greatest number allowed; what is empty or below 1 becomes 1.
  expect(steppedNumber(text, 999)).toBe(number);
});
