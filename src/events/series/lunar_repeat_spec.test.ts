import { expect, test } from 'vitest';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { at } from './fixtures/series.ts';
import { lunarRepeatSpec } from './lunar_repeat_spec.ts';

test('lunar settings are those of the dates, with leap months where the year has them', () => {
  const until = at('2025-08-01');
  const item = {
    start: at('2025-07-25'),
    startTimezone: null,
    startTimezoneDefinition: null,
    end: at('2025-08-23'),
    endTimezone: null,
    endTimezoneDefinition: null,
    allDay: true,
    recurrence: new RecurrenceRule({ frequency: 'yearly', until }),
    specialData: new SpecialDateData({ isLunar: true }),
  };
  expect(lunarRepeatSpec(item)).toMatchObject({
    originYear: 2025,
    lunarMonth: 6,
    lunarDay: 1,
    isLeapMonth: true,
    endLeapMonth: false,
    repeatEndLeapMonth: true,
  });
  const nextYear = { ...item, start: at('2026-07-14'), specialData: lunarRepeatSpec(item) };
  expect(lunarRepeatSpec(nextYear)).toMatchObject({ originYear: 2026, lunarMonth: 6, isLeapMonth: false });
  expect(lunarRepeatSpec({ ...item, specialData: null })).toBeNull();
});

test('除夕 stays the 30th where its month has only 29 days', () => {
  const eve = {
    start: at('2028-01-25'),
    startTimezone: null,
    startTimezoneDefinition: null,
    end: null,
    endTimezone: null,
    endTimezoneDefinition: null,
    allDay: true,
    recurrence: new RecurrenceRule({ frequency: 'yearly' }),
    specialData: new SpecialDateData({ isLunar: true, lunarMonth: 12, lunarDay: 30 }),
  };
  expect(lunarRepeatSpec(eve)).toMatchObject({ lunarMonth: 12, lunarDay: 30 });
  expect(lunarRepeatSpec({ ...eve, start: at('2028-01-24') })).toMatchObject({ lunarDay: 28 });
});
