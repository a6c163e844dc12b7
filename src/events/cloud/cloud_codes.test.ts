/*
 * These tests pin down how single parts of an event are written to the cloud and read back: repeat
 * rules as flat fields, rules in `ext_data`, the end of a repeat, and reminder codes. Most of them
 * write a value, check the fields that matter, then read them again and compare. Others feed in
 * damaged or unknown values and fix what they are taken for. The start and the lunar day set up at
 * the top are shared, since a repeat takes from them what its own fields leave open.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { microsPerMinute } from '../../base/time/duration.ts';
import { StatutoryDayTable } from '../../calendar_core/days/statutory_day_table.ts';
import { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { EventReminder, ReminderTrigger } from '../model/event_reminder.ts';
import { TodoItem } from '../model/todo_item.ts';
import { parseRemindList, reminderFromCloudCode, reminderToCloudCode } from './reminder_codes.ts';
import {
  cloudRecurrenceOf,
  mergeCloudRecurrence,
  readRepeatFields,
  writeRepeatFields,
} from './repeat_fields.ts';

/**
 * 30 January 2026 is a Friday, so expectations below fall back on weekday `fr` and month day 30.
 */
const friday = DateTime.wall(2026, 1, 30, 9);
/**
 * The fields for an end hold only a date, so an `until` survives the round trip when it is the
 * last millisecond of its day.
 */
const endOf = (year: number, month: number, day: number) => DateTime.wall(year, month, day, 23, 59, 59, 999);
/**
 * The lunar date of `friday`: the twelfth day of the twelfth month.
 */
const lunar = new SpecialDateData({ isLunar: true, lunarMonth: 12, lunarDay: 12 });

type Rule = ConstructorParameters<typeof RecurrenceRule>[0];
/** The rule, what is special about its fields, and what comes back where that is another one. */
const rules: readonly [Rule, object, Rule?][] = [
  [
    { frequency: 'daily', interval: 3 },
    { repeat_type: 1, repeat_every: 3 },
  ],
  [{ frequency: 'daily', dateFilter: 'legalWorkday' }, { repeat_type: 7 }],
  [
    { frequency: 'daily', dateFilter: 'legalHoliday', count: 5 },
    { repeat_type: 8, repeat_end_count: 5 },
  ],
  [
    { frequency: 'weekly', byWeekdays: ['fr'] },
    { repeat_type: 2, repeat_week_days: '0,0,0,0,1,0,0', repeat_month_days: '30' },
  ],
  [{ frequency: 'weekly', byWeekdays: ['mo', 'tu', 'we', 'th', 'fr'] }, { repeat_type: 5 }],
  [
    { frequency: 'weekly', interval: 2, byWeekdays: ['mo', 'tu', 'we', 'th', 'fr'] },
    { repeat_type: 2, repeat_week_days: '1,1,1,1,1,0,0' },
  ],
  [{ frequency: 'weekly', byWeekdays: ['sa', 'su'] }, { repeat_type: 6 }],
  [
    { frequency: 'monthly', monthlyType: { type: 'MonthlyDay', days: [1, 15, -1] } },
    { repeat_type: 3, repeat_month_days: '1,15,-1' },
  ],
  [
    { frequency: 'monthly', monthlyType: { type: 'MonthlyWeekday', weekNumber: -1, weekday: 'fr' } },
    { repeat_month_days: '', repeat_month_week_ordinal: -1, repeat_month_week_day: 4 },
  ],
  [
    { frequency: 'yearly', until: endOf(2030, 1, 30) },
    { repeat_type: 4, repeat_end_year: 2030, repeat_end_month: 1, repeat_end_day: 30 },
    {
      frequency: 'yearly',
      byMonths: ['jan'],
      monthlyType: { type: 'MonthlyDay', days: [30] },
      until: endOf(2030, 1, 30),
    },
  ],
];

test('a repeat comes back from the flat fields', () => {
  for (const [values, fields, other = values] of rules) {
    // A rule that leaves its days open gets them from the start. The yearly one therefore comes
    // back with `jan` and day 30 spelled out, which is why it has a third entry.
    const written = writeRepeatFields(new RecurrenceRule(values), friday, null);
    expect(written).toMatchObject(fields);
    expect(readRepeatFields(written, friday, null)).toEqual(new RecurrenceRule(other));
  }
  // No repeat is written as fields too, and these must read as null rather than as some rule.
  expect(readRepeatFields(writeRepeatFields(null, friday, null), friday, null)).toBeNull();
});

test('a lunar repeat names lunar days, also where it ends', () => {
  // 1 August 2025 is the eighth day of the leap sixth month.
  const until = endOf(2025, 8, 1);
  const written = writeRepeatFields(new RecurrenceRule({ frequency: 'monthly', until }), friday, lunar);
  expect(written).toMatchObject({
    repeat_month_days: '12',
    // 2025 has a second sixth month, in which this day lies.
    ...{ repeat_end_year: 2025, repeat_end_month: 6, repeat_end_day: 8, repeat_end_leap_month: true },
  });
  // Without the leap flag the same numbers would mean the eighth day of the ordinary sixth month,
  // 2 July.
  expect(readRepeatFields(written, friday, lunar)?.until).toEqual(until);
});

test('fields that others have written are read as far as they make sense', () => {
  const daysOf = (fields: object) =>
    readRepeatFields({ repeat_type: '3', ...fields }, friday, null)?.monthlyType;
  const days = { type: 'MonthlyDay', days: [1, 15, -1] };
  expect(daysOf({ repeat_month_days: '[1, 15, -1]' })).toEqual(days);
  // Numbers may come as text or with a fraction, which is cut off: -1.2 counts as -1.
  expect(daysOf({ repeat_month_days: [1, '15', -1.2] })).toEqual(days);
  // 99 and 0 are no days of a month and drop out, as does the second 15.
  expect(daysOf({ repeat_month_days: '1,15,99,0,15' })).toEqual({ type: 'MonthlyDay', days: [1, 15] });
  // With no usable month day, and a weekday 7 where Friday is 4 and Sunday 6, the day of the start
  // is what remains.
  const own = { type: 'MonthlyDay', days: [30] };
  expect(
    daysOf({ repeat_month_days: 'null', repeat_month_week_ordinal: 1, repeat_month_week_day: 7 }),
  ).toEqual(own);
  // Three flags instead of seven are not read as Monday to Wednesday; the weekday of the start is
  // taken.
  const weekly = { repeat_type: 2, repeat_week_days: '1,1,1' };
  expect(readRepeatFields(weekly, friday, null)?.byWeekdays).toEqual(['fr']);
  // Reading alone gives null for an unknown type, while `mergeCloudRecurrence` throws for the same
  // row.
  expect(readRepeatFields({ repeat_type: 9 }, friday, null)).toBeNull();
});

test('the whole rule holds, and the flat fields say what it leaves open', () => {
  const flat = new RecurrenceRule({ frequency: 'weekly', byWeekdays: ['fr'] });
  // Without `byWeekdays` the whole rule leaves the weekday open, so `fr` has to come from `flat`,
  // while its interval of 2 beats the 1 there.
  const { byWeekdays, ...whole } = new RecurrenceRule({ frequency: 'weekly', interval: 2 }).toJson();
  const ext_data = { recurrence: whole, recurrenceSkip: { skipHolidays: true } };
  expect(mergeCloudRecurrence(flat, { ext_data })).toEqual(
    new RecurrenceRule({ frequency: 'weekly', interval: 2, byWeekdays: ['fr'], skipHolidays: true }),
  );
  // A frequency or type that is not known must fail, with a message that speaks of a later
  // version, instead of passing for an event without a repeat.
  const later = [{ ext_data: { recurrence: { frequency: 'often' } } }, { repeat_type: 9 }];
  for (const row of later) expect(() => mergeCloudRecurrence(flat, row)).toThrow('更新的版本');
});

test('of two ends the first one holds, also where holidays are left out', () => {
  const expander = new RecurrenceExpander(new StatutoryDayTable());
  const endsOf = (until: DateTime) => {
    const recurrence = new RecurrenceRule({ frequency: 'daily', count: 10, until, skipHolidays: true });
    // Ten days from 28 September, those left out included, reach 7 October. An end on 30 September
    // comes before that, so `until` holds; one on 9 October comes after it, so the count does.
    const start = DateTime.wall(2025, 9, 28, 9);
    const rule = cloudRecurrenceOf(new TodoItem({ start, recurrence }), expander);
    return [rule?.count, rule?.until];
  };
  const [early, late] = [DateTime.wall(2025, 9, 30), DateTime.wall(2025, 10, 9)];
  // Just one end is kept and the other becomes null.
  expect([endsOf(early), endsOf(late)]).toEqual([
    [null, early],
    [10, null],
  ]);
});

test('reminders have codes, for countdowns partly other ones', () => {
  const before = (minutes: number) =>
    new EventReminder({ trigger: ReminderTrigger.relative('beforeStart', minutes * microsPerMinute) });
  const after = (minutes: number) =>
    new EventReminder({ trigger: ReminderTrigger.relative('afterStart', minutes * microsPerMinute) });
  const countdownCodes = { countdownCodes: true };
  // The place in the list plus one is the code: 15 minutes at index 4 has code 5.
  const exact = [0, 1, 5, 10, 15, 30, 60, 1440, 900, 2340, 3780, 5220, 10_980].map(before);
  // The first eight codes are shared. Then 540 minutes after the start takes code 9 and moves 900
  // from 9 to 10, so a code read without the right option gives another time.
  const exactCountdown = [...exact.slice(0, 8), after(540), ...[900, 2340, 3780, 9540].map(before)];
  for (const [place, reminder] of exact.entries()) {
    expect(reminderToCloudCode(reminder)).toBe(place + 1);
    expect(reminderFromCloudCode(place + 1)).toEqual(reminder);
  }
  for (const [place, reminder] of exactCountdown.entries()) {
    expect(reminderToCloudCode(reminder, countdownCodes)).toBe(place + 1);
    expect(reminderFromCloudCode(place + 1, countdownCodes)).toEqual(reminder);
  }
  // Times without a code get that of a shorter one: 20 minutes becomes 15, and 2880 becomes 1440
  // although 2340 is nearer.
  expect([3, 20, 2880].map(minutes => reminderToCloudCode(before(minutes)))).toEqual([2, 5, 8]);
  expect([after(540), before(20)].map(one => reminderToCloudCode(one))).toEqual([0, 5]);
  // Countdowns are not rounded: a time without an exact code gives 0.
  expect(reminderToCloudCode(before(20), countdownCodes)).toBe(0);
  // Text and 0 drop out, but the unknown code 99 becomes 15 minutes before the start.
  expect(parseRemindList(' 3, x,0 , 7,99')).toEqual([before(5), before(60), before(15)]);
});
