import { anyFields, oneOf, optional, record, text, WrongForm } from './answer_forms.ts';
import { jsonPrompt } from './json_prompt.ts';

const timetableFields =
  'name term_start term_end total_weeks week_start timezone periods enabled show_in_calendar reminder_minutes_before';
const courseFields =
  'name teacher default_location color_argb notes meetings reminders_minutes_before enabled skip_holidays';

/** What the app can do with the timetable, and what it takes for it. */
const operations = {
  list_timetables: '',
  get_timetable: 'timetable_uuid',
  create_timetable: timetableFields,
  update_timetable: `timetable_uuid ${timetableFields}`,
  delete_timetable: 'timetable_uuid',
  list_courses: 'timetable_uuid keyword',
  get_course: 'course_uuid',
  create_course: `timetable_uuid ${courseFields}`,
  update_course: `course_uuid timetable_uuid ${courseFields}`,
  delete_course: 'course_uuid',
  list_course_occurrences: 'timetable_uuid course_uuid keyword start end',
  list_course_exceptions: 'timetable_uuid course_uuid',
  delete_course_exception: 'exception_uuid',
  adjust_course_occurrence:
    'timetable_uuid occurrence_key scope action target_date target_start_period target_end_period target_location reason keep_reminders',
};
type Operation = keyof typeof operations;
const names = Object.keys(operations) as Operation[];

const task = `用户想查或改课表。选一个 operation，params 只能用它后面的字段：
${names.map(name => `${name}: ${operations[name]}`).join('\n')}
日期写 yyyy-MM-dd，节次和周数是整数。meetings 每项有 weekday（周一是 1）、start_period、end_period、week_mask（每周一个 0 或 1）、location。
停课、调课用 adjust_course_occurrence：occurrence_key 只能来自 resolved_query，没有时先用 list_course_occurrences 查；scope 是 occurrence（这一次）、future（以后都）或 wholeCourse，action 是 cancel（停课）、reschedule（改时间）或 override（换教室）。
uuid 只能来自资料。缺少必要信息时只给 clarification，问清楚。只输出 JSON，如
{"operation":"list_course_occurrences","params":{"keyword":"语文","start":"2027-01-07","end":"2027-01-07"}}`;

export const coursePrompt = jsonPrompt(
  task,
  record({ operation: optional(oneOf(names)), params: optional(anyFields), clarification: optional(text) }),
  ({ operation, params = {}, clarification }) => {
    if (clarification) return { operation: '', params: {}, clarification };
    if (!operation) throw new WrongForm('缺少 operation');
    const known = operations[operation].split(' ');
    const unknown = Object.keys(params).find(name => !known.includes(name));
    if (unknown) throw new WrongForm(`${operation} 没有字段 ${unknown}`);
    return { operation, params };
  },
);
