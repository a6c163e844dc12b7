import { date, flag, integer, listOf, oneOf, optional, record, text } from './answer_forms.ts';
import { coursePrompt } from './course_prompt.ts';
import { intentionPrompt } from './intention_prompt.ts';
import { itemPrompts } from './item_prompts.ts';
import { type JsonPrompt, jsonPrompt } from './json_prompt.ts';

const lunarDate = { year: integer, month: integer, day: integer, is_leap_month: optional(flag) };
const period = { start: date, end: date };
const dateToCompare = record({
  type: oneOf(['solar', 'lunar']),
  value: text,
  lunar: optional(record(lunarDate)),
});

/** Skills whose answer is for the app. */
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

  'solar-to-lunar': jsonPrompt(
    '用户想知道哪个公历日期的农历？没说就是今天。只输出 JSON，如 {"year":2027,"month":1,"day":6}',
    record({ year: integer, month: integer, day: integer }),
  ),

  'lunar-to-solar': jsonPrompt(
    '用户想知道哪个农历日期的公历？没说年份就是下一次。只输出 JSON，如 {"year":2027,"month":8,"day":15,"is_leap_month":false}',
    record(lunarDate),
  ),

  'list-special-workdays': jsonPrompt(
    `用户问哪段时间的放假和补班？问节日时，取它前后各 15 天，holiday_date 是节日当天。只输出 JSON，如
{"periods":[{"start":"2027-01-22","end":"2027-02-21","holiday_date":"2027-02-06"}]}`,
    record({ periods: listOf(record({ ...period, holiday_date: optional(date) })) }),
    ({ periods }) => periods,
  ),

  'count-workdays': jsonPrompt(
    '用户想数哪段时间的工作日？首尾两天都算。只输出 JSON，如 {"start":"2027-03-01","end":"2027-03-31"}',
    record(period),
  ),

  'parse-holiday-date-params': jsonPrompt(
    '用户问哪些节日或节气的日期？说了年份才给 year。只输出 JSON，如 {"year":2027,"names":["中秋节","冬至"]}',
    record({ year: optional(integer), names: listOf(text) }),
  ),

  'parse-leave-params': jsonPrompt(
    '用户想在哪个法定节假日前后请假？hint_date 是节日当天，没说年份就是下一次；说了最多请几天才给 max_leave_days。只输出 JSON，如 {"holiday_name":"劳动节","hint_date":"2027-05-01","max_leave_days":3}',
    record({ holiday_name: text, hint_date: date, max_leave_days: optional(integer) }),
  ),

  'parse-almanac-query': jsonPrompt(
    '用户问哪天的黄历，想做什么事？没说日子就是今天，没说事就省略 activity。只输出 JSON，如 {"target_date":"2027-01-09","activity":"搬家"}',
    record({ target_date: date, activity: optional(text) }),
  ),

  'parse-auspicious-day-query': jsonPrompt(
    '用户想在哪段时间里挑日子做什么事？没说就是今后 30 天。只输出 JSON，如 {"activity":"搬家","start_date":"2027-01-06","end_date":"2027-02-05","weekend_only":false}',
    record({ activity: text, start_date: date, end_date: date, weekend_only: flag }),
  ),

  'parse-weather-query': jsonPrompt(
    '用户问哪里、哪些天的天气？没说地方就省略 city，没说日子就是今天。只输出 JSON，如 {"city":"北京","target_dates":["2027-01-09","2027-01-10"]}',
    record({ city: optional(text), target_dates: listOf(date) }),
  ),
};
