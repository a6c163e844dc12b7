/*
 * Checks the wording of repeat rules in four groups: rules alone, rules with a start that fills in
 * the open days, lunar repeats, and the label used in forms. In the tables, the expected text
 * doubles as the name of the case.
 */
import { describe, expect, test } from 'vitest';
import type { Weekday } from '../../app_state/enumerations.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { describeRecurrenceRule, sheetRepeatLabel } from './repeat_text.ts';

/**
 * Taken from the constructor, so the tables follow its fields without a second declaration.
 */
type Rule = ConstructorParameters<typeof RecurrenceRule>[0];

const workdays = ['mo', 'tu', 'we', 'th', 'fr'] as const;
/**
 * The const assertion keeps the type tag a literal, by which month days are told from weekdays of
 * the month. Negative days count from the end of the month.
 */
const onDays = (...days: number[]) => ({ type: 'MonthlyDay', days }) as const;
const onWeekday = (weekNumber: number, weekday: Weekday) =>
  ({ type: 'MonthlyWeekday', weekNumber, weekday }) as const;

// No start is given here, so a weekly or monthly rule without days stays 每周 or 每月. Monday to
// Friday in mixed order still make 周一到周五, but with an interval of 2 they are listed one by one. A
// count hides the until date, and 7, which has no ordinal, is written as a bare number.
test.each<[string, Rule]>([
  ['每天', { frequency: 'daily' }],
  ['每3天', { frequency: 'daily', interval: 3 }],
  ['单次', { frequency: 'daily', count: 1 }],
  ['周一到周五', { frequency: 'weekly', byWeekdays: ['fr', 'tu', 'we', 'th', 'mo'] }],
  ['每2周的一、二、三、四、五', { frequency: 'weekly', interval: 2, byWeekdays: workdays }],
  ['每周的一、二、三、四、五、六', { frequency: 'weekly', byWeekdays: [...workdays, 'sa'] }],
  ['周六到周日', { frequency: 'weekly', byWeekdays: ['sa', 'su'] }],
  ['每周三', { frequency: 'weekly', byWeekdays: ['we'] }],
  ['每2周的周三', { frequency: 'weekly', interval: 2, byWeekdays: ['we'] }],
  ['每周', { frequency: 'weekly' }],
  ['每月', { frequency: 'monthly' }],
  ['每月最后一天', { frequency: 'monthly', monthlyType: onDays(-1) }],
  ['每月倒数第二天、10号', { frequency: 'monthly', monthlyType: onDays(-2, 10) }],
  ['每3个月的第2个周一', { frequency: 'monthly', interval: 3, monthlyType: onWeekday(2, 'mo') }],
  ['每月的最后一个周五', { frequency: 'monthly', monthlyType: onWeekday(-1, 'fr') }],
  ['每月的7个周一', { frequency: 'monthly', monthlyType: onWeekday(7, 'mo') }],
  ['每年的1月、7月1号', { frequency: 'yearly', byMonths: ['jan', 'jul'], monthlyType: onDays(1) }],
  ['每年11月最后一个周五', { frequency: 'yearly', byMonths: ['nov'], monthlyType: onWeekday(-1, 'fr') }],
  [
    '每年5月、11月第1个周一',
    { frequency: 'yearly', byMonths: ['may', 'nov'], monthlyType: onWeekday(1, 'mo') },
  ],
  ['每2天的法定工作日', { frequency: 'daily', interval: 2, dateFilter: 'legalWorkday' }],
  [
    '法定节假日，共5次，智能跳过休息日',
    { frequency: 'daily', dateFilter: 'legalHoliday', count: 5, skipHolidays: true },
  ],
  ['每天，直到2025年6月1日', { frequency: 'daily', until: DateTime.wall(2025, 6, 1) }],
  ['每周一，共10次', { frequency: 'weekly', byWeekdays: ['mo'], count: 10, until: DateTime.wall(2025) }],
  ['每天，智能跳过工作日', { frequency: 'daily', skipAdjustedWorkdays: true }],
  ['每天，智能跳过', { frequency: 'daily', skipHolidays: true, skipAdjustedWorkdays: true }],
])('%s', (text, rule) => {
  expect(describeRecurrenceRule(new RecurrenceRule(rule))).toBe(text);
});

// 15 March 2025 is the third Saturday of its month. The start supplies what the rule leaves open:
// the weekday, the day of the month or, beside a weekday of the month, just the month.
test.each<[string, Rule]>([
  ['每周六', { frequency: 'weekly' }],
  ['每2周的六', { frequency: 'weekly', interval: 2 }],
  ['每月15号', { frequency: 'monthly' }],
  ['每年的3月15号', { frequency: 'yearly' }],
  ['每2年3月第3个周六', { frequency: 'yearly', interval: 2, monthlyType: onWeekday(3, 'sa') }],
])('%s, from Saturday, 15 March 2025', (text, rule) => {
  expect(describeRecurrenceRule(new RecurrenceRule(rule), { start: DateTime.wall(2025, 3, 15) })).toBe(text);
});

describe('lunar repeats', () => {
  // The fourth day of the second month, and the first one of the leap sixth month.
  const [march, july] = [DateTime.wall(2025, 3, 3), DateTime.wall(2025, 7, 25)];
  // These fields take the place of the start's own lunar day, so a start on 二月初四 still reads 八月十五.
  const midAutumn = { lunarMonth: 8, lunarDay: 15 };

  // The mark for a leap month stands at the end in monthly texts, as (闰月), but right after the
  // month in yearly ones, as in 六月(闰)初一. The last row shows that the end date of a daily rule is
  // written as a lunar one too.
  test.each<[string, DateTime, ConstructorParameters<typeof SpecialDateData>[0], Rule]>([
    ['每月初四', march, {}, { frequency: 'monthly' }],
    ['每月初一(闰月)', july, { isLeapMonth: true }, { frequency: 'monthly' }],
    ['每月初一、十五、最后一天', march, {}, { frequency: 'monthly', monthlyType: onDays(1, 15, -1) }],
    ['每年二月初四', march, {}, { frequency: 'yearly' }],
    ['每年八月十五', march, midAutumn, { frequency: 'yearly' }],
    ['每年六月(闰)初一', july, { isLeapMonth: true }, { frequency: 'yearly' }],
    ['每年八月第2个周一', march, midAutumn, { frequency: 'yearly', monthlyType: onWeekday(2, 'mo') }],
    ['每天，直到六月初一(闰)', march, { repeatEndLeapMonth: true }, { frequency: 'daily', until: july }],
  ])('%s', (text, start, data, rule) => {
    const specialData = new SpecialDateData({ isLunar: true, ...data });
    expect(describeRecurrenceRule(new RecurrenceRule(rule), { start, specialData })).toBe(text);
  });
});

test('forms say that the count takes in the first time', () => {
  const start = DateTime.wall(2025, 3, 15);
  const rule = new RecurrenceRule({ frequency: 'weekly', count: 3, skipHolidays: true });
  expect(sheetRepeatLabel(null, { start })).toBe('单次');
  expect(sheetRepeatLabel(rule, { start })).toBe('每周六，共3次，智能跳过休息日（含首次）');
  // Without a count, the note about the first time is left out.
  expect(sheetRepeatLabel(rule.copyWith({ count: null }), { start })).toBe('每周六，智能跳过休息日');
});
