import { expect, test } from 'vitest';
import type { Weekday } from '../../app_state/enumerations.ts';
import type { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { at, ruleOf, seriesContext } from './fixtures/series.ts';
import { alignLegalDayMode } from './legal_day_mode.ts';
import { alignRepeatSettings, alignRepeatToNewStart } from './repeat_alignment.ts';

type Rule = Partial<RecurrenceRule> & Pick<RecurrenceRule, 'frequency'>;

function onDays(...days: number[]): Rule {
  return { frequency: 'monthly', monthlyType: { type: 'MonthlyDay', days } };
}

function onWeekday(weekNumber: number, weekday: Weekday): Rule {
  return { frequency: 'monthly', monthlyType: { type: 'MonthlyWeekday', weekNumber, weekday } };
}

test.each<[Rule, string, Rule]>([
  [{ frequency: 'weekly', byWeekdays: ['mo'] }, '2025-05-23', { frequency: 'weekly', byWeekdays: ['fr'] }],
  [
    { frequency: 'weekly', byWeekdays: ['mo', 'we'] },
    '2025-05-23',
    { frequency: 'weekly', byWeekdays: ['mo', 'we'] },
  ],
  [onDays(31), '2025-05-10', onDays(10)],
  [onDays(1, 15), '2025-05-10', onDays(1, 15)],
  [onWeekday(2, 'tu'), '2025-05-25', onWeekday(-1, 'su')],
  [onWeekday(2, 'tu'), '2025-05-24', onWeekday(4, 'sa')],
  [{ frequency: 'yearly', byMonths: ['mar'] }, '2025-05-24', { frequency: 'yearly', byMonths: ['may'] }],
  [
    { frequency: 'yearly', byMonths: ['mar', 'sep'] },
    '2025-05-24',
    { frequency: 'yearly', byMonths: ['mar', 'sep'] },
  ],
])('%o follows its start to %s', (rule, start, expected) => {
  expect(alignRepeatToNewStart(ruleOf(rule), at(start), null)).toEqual(ruleOf(expected));
});

test('saving fills in only the days that a picked rule leaves open', () => {
  const start = at('2025-05-23');
  const save = (rule: Rule, data: SpecialDateData | null = null) =>
    alignRepeatSettings(ruleOf(rule), start, data);
  expect(save({ frequency: 'weekly' }).byWeekdays).toEqual(['fr']);
  expect(save({ frequency: 'weekly', byWeekdays: ['mo'] }).byWeekdays).toEqual(['mo']);
  expect(save({ frequency: 'yearly' }).byMonths).toEqual(['may']);
  // The 26th day of the fourth month.
  expect(save(onDays(23), new SpecialDateData({ isLunar: true }))).toEqual(ruleOf(onDays(26)));
  // 除夕 is the 29th that year.
  const eve = new SpecialDateData({ isLunar: true, lunarMonth: 12, lunarDay: 30 });
  expect(alignRepeatSettings(ruleOf(onDays(30)), at('2028-01-25'), eve)).toEqual(ruleOf(onDays(30)));
});

test.each<[Rule, string, { skipHolidays: boolean; skipAdjustedWorkdays: boolean }]>([
  [
    { frequency: 'weekly', byWeekdays: ['sa', 'su'] },
    '2025-05-23',
    { skipHolidays: false, skipAdjustedWorkdays: true },
  ],
  [
    { frequency: 'weekly', byWeekdays: ['mo', 'fr'] },
    '2025-05-24',
    { skipHolidays: true, skipAdjustedWorkdays: false },
  ],
  // A Sunday on which everybody works.
  [{ frequency: 'daily' }, '2025-04-27', { skipHolidays: true, skipAdjustedWorkdays: false }],
  [
    { frequency: 'daily', dateFilter: 'legalWorkday' },
    '2025-05-24',
    { skipHolidays: false, skipAdjustedWorkdays: false },
  ],
])('what %o skips from %s on', (rule, start, expected) => {
  const skipping = ruleOf({ ...rule, skipHolidays: true });
  expect(alignLegalDayMode(skipping, at(start), seriesContext.statutoryDays)).toMatchObject(expected);
});
