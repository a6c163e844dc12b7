/*
 * Gives `ruleFromRepeatPhrase` phrases with gaps, wrong types and impossible values, and compares
 * the rules as text.
 */
import { expect, test } from 'vitest';
import type { JsonObject } from '../../base/text/json_object.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { describeRecurrenceRule } from '../../events/texts/repeat_text.ts';
import { ruleFromRepeatPhrase } from './rule_from_repeat_phrase.ts';

/**
 * Fills what a phrase leaves out: weekly alone becomes 每周三, yearly alone 3月5号. An `until` of the
 * day before is dropped.
 */
const wednesday = DateTime.wall(2025, 3, 5);

test.each<[string | null, JsonObject]>([
  ['每天', { freq: 'daily', interval: 'x' }],
  ['法定工作日', { freq: 'daily', dateFilter: 'legalWorkday' }],
  ['每周三', { freq: 'weekly' }],
  ['每周三，直到2025年6月30日', { freq: 'weekly', until: '2025-06-30' }],
  ['每周三', { freq: 'weekly', until: '2025-03-04' }],
  ['每周的一、三', { freq: 'weekly', byWeekdays: ['1', 3, 9] }],
  ['每2个月31号', { freq: 'monthly', interval: '2', byMonthDays: [31, 0, 31] }],
  ['每月最后一天', { freq: 'monthly', byMonthDays: [-1] }],
  ['每月的最后一个周五', { freq: 'monthly', byWeekdays: [5], weekOfMonth: -1 }],
  ['每年的3月5号', { freq: 'yearly' }],
  [null, { freq: 'Daily' }],
])('%s', (text, phrase) => {
  // An unknown `freq`, even 'Daily' with a capital, must give null, which is passed on
  // undescribed.
  const rule = ruleFromRepeatPhrase(phrase, wednesday);
  expect(rule && describeRecurrenceRule(rule)).toBe(text);
});
