/*
 * Pairs skill names with an instruction in Chinese and the form that describes the JSON expected
 * back. In the prompts written out here, the example in the instruction and the record after it
 * name the same fields, so both have to change together. `itemPrompts` is spread before these, so
 * an entry here would win over one of the same name there.
 */
import { date, flag, integer, listOf, oneOf, optional, record, text } from './answer_forms.ts';
import { coursePrompt } from './course_prompt.ts';
import { intentionPrompt } from './intention_prompt.ts';
import { itemPrompts } from './item_prompts.ts';
import { type JsonPrompt, jsonPrompt } from './json_prompt.ts';

/**
 * Plain fields, not yet a record, as both `dateToCompare` and 'lunar-to-solar' wrap them.
 */
const lunarDate = { year: integer, month: integer, day: integer, is_leap_month: optional(flag) };
/**
 * A lunar day comes twice: 农历八月十五 as `value`, and year 2027, month 8, day 15 in `lunar`.
 */
const dateToCompare = record({
  type: oneOf(['solar', 'lunar']),
  value: text,
  lunar: optional(record(lunarDate)),
});

/** Prompts of the skills whose answer is for the app. What the rules always know needs none. */
export const jsonPrompts: Readonly<Record<string, JsonPrompt>> = {
  intention: intentionPrompt,
  'parse-course-operation': coursePrompt,
  ...itemPrompts,

  'calculate-date': jsonPrompt(
    '推算用户问的是哪一天。只输出 JSON，如 {"target_date":"2027-04-16"}',
    record({ target_date: date }),
  ),

  'days-between': jsonPrompt(
    `用户问两个日子相差多久，找出这两个日子；只说了一个时，另一个是今天，早的在前。农历日子用 lunar。只输出 JSON，如
{"date1":{"type":"solar","value":"2027-01-06"},"date2":{"type":"lunar","value":"农历八月十五","lunar":{"year":2027,"month":8,"day":15}}}`,
    record({ date1: dateToCompare, date2: dateToCompare }),
  ),

  'lunar-to-solar': jsonPrompt(
    '用户想知道哪个农历日期的公历？没说年份就是下一次。只输出 JSON，如 {"year":2027,"month":8,"day":15,"is_leap_month":false}',
    record(lunarDate),
  ),

  'parse-holiday-date-params': jsonPrompt(
    '用户问哪些节日或节气的日期？说了年份才给 year。只输出 JSON，如 {"year":2027,"names":["中秋节","冬至"]}',
    record({ year: optional(integer), names: listOf(text) }),
  ),

  'parse-auspicious-day-query': jsonPrompt(
    '用户想在哪段时间里挑日子做什么事？没说就是今后 30 天。只输出 JSON，如 {"activity":"搬家","start_date":"2027-01-06","end_date":"2027-02-05","weekend_only":false}',
    record({ activity: text, start_date: date, end_date: date, weekend_only: flag }),
  ),
};
