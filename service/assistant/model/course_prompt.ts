/*
 * Builds the prompt that turns a request about the timetable into one operation with its
 * parameters, or into a question back to the user. `termData` first condenses what the app has
 * sent, and hands out short ids as it goes. The answer is then held against the table of
 * operations, and `withWeekMasks` turns its week texts into masks. Both halves pick the term
 * through `termIn`, so the length used for the masks belongs to the term that the model was shown.
 */
import { sentObject, sentObjects } from '../../../src/ai/rules/sent_data.ts';
import { isJsonObject, type JsonObject } from '../../../src/base/text/json_object.ts';
import { weekdayLabel } from '../../../src/calendar_core/days/weeks.ts';
import { describeWeekPattern } from '../../../src/courses/grid/describe_week_pattern.ts';
import { parseWeekMask } from '../../../src/courses/recognition/cell_texts.ts';
import { anyFields, oneOf, optional, record, text, WrongForm } from './answer_forms.ts';
import { briefObject, type ShortIds } from './brief_data.ts';
import { type Asked, jsonPrompt } from './json_prompt.ts';

const timetableFields =
  'name term_start term_end total_weeks week_start timezone periods enabled show_in_calendar reminder_minutes_before';
const courseFields =
  'name teacher default_location color_argb notes meetings reminders_minutes_before enabled skip_holidays';

/** What the app can do with the timetable, and the parameters of each operation. */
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

/**
 * The table of operations is written into the prompt and also used to check the answer, so a field
 * added there is both offered and accepted.
 */
const task = `用户想查或改课表。选一个 operation，params 只能用它后面的字段：
${names.map(name => `${name}: ${operations[name]}`).join('\n')}
日期写 yyyy-MM-dd，节次是整数。meetings 是这门课的全部上课时间，每项有 weekday（周一是 1）、start_period、end_period、weeks（如“1-16周”“单周”）、location；不变的只写 {"uuid":"#7"}，要改的加上改动的字段。
停课、调课用 adjust_course_occurrence：occurrence_key 只能来自 resolved_query，没有时先用 list_course_occurrences 查；scope 是 occurrence（这一次）、future（以后都）或 wholeCourse，action 是 cancel（停课）、reschedule（改时间）或 override（换教室）。
#7 这样的编号就是 uuid，只能来自资料；不写 timetable_uuid 就是 term 这个学期。缺少必要信息时只给 clarification，问清楚。只输出 JSON，如
{"operation":"list_course_occurrences","params":{"keyword":"语文","start":"2027-01-07","end":"2027-01-07"}}`;

export const coursePrompt = jsonPrompt(
  task,
  record({ operation: optional(oneOf(names)), params: optional(anyFields), clarification: optional(text) }),
  ({ operation, params = {}, clarification }, { body }) => {
    // A question wins over an operation: when both are given, nothing is carried out and the
    // parameters are dropped.
    if (clarification) return { operation: '', params: {}, clarification };
    if (!operation) throw new WrongForm('缺少 operation');
    // Splitting the empty text of list_timetables gives one empty name, so no named parameter
    // passes there.
    const known = operations[operation].split(' ');
    const unknown = Object.keys(params).find(name => !known.includes(name));
    if (unknown) throw new WrongForm(`${operation} 没有字段 ${unknown}`);
    // The mask needs the number of weeks in the term. It falls back to 20 when there is no term or
    // the term does not tell its length.
    const weeks = Number(termIn(sentObject(body.courseData))?.total_weeks ?? 20);
    return { operation, params: withWeekMasks(params, weeks) };
  },
  termData,
);

/** Replaces weeks such as 单周 by their mask, a string of digits that a model could not count. */
function withWeekMasks({ meetings, ...params }: JsonObject, count: number): JsonObject {
  // Missing meetings stay missing instead of becoming an empty list, because `meetings` stands for
  // all the meetings of a course.
  if (!Array.isArray(meetings)) return meetings === undefined ? params : { ...params, meetings };
  const read = sentObjects(meetings).map(({ weeks, ...meeting }) => {
    // A meeting such as {"uuid":"#7"} means "unchanged", so it must not get a mask made from
    // missing weeks. One that brings its own mask keeps it as well.
    if (weeks === undefined && (meeting.uuid || meeting.week_mask)) return meeting;
    return { ...meeting, week_mask: parseWeekMask(String(weeks ?? ''), count) };
  });
  return { ...params, meetings: read };
}

function termIn({ timetables, selected_timetable_uuid: uuid }: JsonObject): JsonObject | undefined {
  const terms = sentObjects(timetables);
  // Without a match for the selected uuid the first timetable is used; the result is undefined
  // only when there is none at all.
  return terms.find(term => term.uuid === uuid) ?? terms[0];
}

/** The term that the user looks at, and only the names of the others. */
function termData({ body, ids }: Asked): JsonObject {
  const data = sentObject(body.courseData);
  const term = termIn(data);
  // Compares the objects themselves, which works because `termIn` returns an element of the same
  // data rather than a copy.
  const others = sentObjects(data.timetables).filter(each => each !== term);
  // Courses of other terms are left out, so the model gets no ids for them here.
  const courses = sentObjects(data.courses).filter(course => course.timetable_uuid === term?.uuid);
  const { resolved_query: found, validation_error: fault } = data;
  // Periods are numbered from 1, to fit the start_period and end_period of the meetings: the first
  // one becomes a line such as 1 第一节 08:00-08:45. Parts without data are left out altogether.
  return {
    ...(term && {
      term: {
        ...briefObject(term, ['uuid', 'name', 'term_start', 'total_weeks'], ids),
        periods: sentObjects(term.periods).map(
          ({ name, start, end }, at) => `${at + 1} ${name} ${start}-${end}`,
        ),
      },
    }),
    otherTerms: others.map(each => `${ids.of(each.uuid)} ${each.name} ${each.term_start}`),
    courses: courses.map(course => ({
      ...briefObject(course, ['uuid', 'name', 'teacher', 'default_location'], ids),
      meetings: sentObjects(course.meetings).map(meeting => meetingLine(meeting, ids)),
    })),
    ...(isJsonObject(found) && { resolved_query: foundLines(found, ids) }),
    ...(fault ? { validation_error: fault } : {}),
  };
}

/** A line such as #7 周一 1-2节 单周 A101. */
function meetingLine(meeting: JsonObject, ids: ShortIds): string {
  const { uuid, weekday, start_period: first, end_period: last, week_mask: mask, location } = meeting;
  const day = weekdayLabel(Number(weekday), '周');
  // An empty location would leave a space at the end, hence the trim.
  return `${ids.of(uuid)} ${day} ${first}-${last}节 ${describeWeekPattern(String(mask))} ${location}`.trim();
}

/**
 * Holds for each list in the result on its own, so two long lists can bring 120 entries.
 */
const mostFound = 60;

/** What was looked up in the step before. */
function foundLines({ result }: JsonObject, ids: ShortIds): JsonObject {
  const names =
    'occurrence_key uuid course_uuid name date start_period end_period location target_date reason';
  // Only lists are taken over; single values and nested objects in the result are skipped.
  const lists = Object.entries(sentObject(result)).filter(([, value]) => Array.isArray(value));
  return Object.fromEntries(
    lists.map(([name, list]) => [
      name,
      sentObjects(list)
        .slice(0, mostFound)
        .map(item => briefObject(item, names.split(' '), ids)),
    ]),
  );
}
