/*
 * Turns the results of CourseToolExecutor into lines for people. describeCourseOperationPreview
 * looks for a list first and numbers its items; otherwise it describes the single item and adds
 * what a deletion or an adjustment brings. detailsOf serves terms, courses, lessons and exceptions
 * alike, since it prints lines for the fields that it finds. Period numbers go through a function
 * bound to the item's term. objectsIn and clockOf are also used where lessons are picked for a
 * question.
 */
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { readList, textForm } from '../../base/text/stored_values.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import type { CourseManager } from '../../courses/data/course_manager.ts';
import type { Timetable } from '../../courses/data/timetable.ts';
import { describeWeekPattern } from '../../courses/grid/describe_week_pattern.ts';
import { lessonPeriodText, periodRangeLabel } from '../../courses/lessons/lesson_texts.ts';
import { plainMarkdown } from '../records/plain_markdown.ts';
import { actionLabels, scopeLabels } from './edited_lesson.ts';

/**
 * Describes what an operation has found or would change, as plain text for a card or as Markdown. Periods have the
 * names of their term.
 */
export function describeCourseOperationPreview(
  courses: CourseManager,
  result: JsonObject,
  isMarkdown = false,
): string {
  // In Markdown, names and details pass through plainMarkdown. The ** around a name is added
  // outside that call, since it is meant as markup.
  const say = isMarkdown ? plainMarkdown : (text: string) => text;
  // The term is looked up for each item by its timetable_uuid. Where none is found, periodNames
  // uses lessonPeriodText.
  const periodsIn = (item: unknown) =>
    periodNames(courses.timetableById(isJsonObject(item) ? String(item.timetable_uuid) : ''));
  const linesOf = (item: JsonObject) => {
    const name = textForm(item.name);
    const strong = isMarkdown ? '**' : '';
    return [
      ...(name ? [`${strong}${say(name)}${strong}`] : []),
      ...detailsOf(item, periodsIn(item)).map(say),
    ];
  };
  // Lists have to be looked for first: a lesson search also returns its timetable, which would
  // otherwise be described as a single item.
  const list = readList(result.occurrences ?? result.courses ?? result.timetables ?? result.exceptions);
  if (list?.length === 0) return '没有找到符合条件的课程或课表记录。';
  if (list) {
    return list
      .filter(isJsonObject)
      .map((item, at) => `${at + 1}. ${linesOf(item).join('\n')}`)
      .join('\n\n');
  }
  const single = result.course ?? result.timetable ?? result.occurrence ?? result.exception;
  // The test below is for undefined, so a term without courses still gets its line, with a count
  // of 0.
  const { deleted_course_count: count, deleted_exception_count: exceptions, adjustment } = result;
  return [
    ...(isJsonObject(single) ? linesOf(single) : []),
    ...(count === undefined ? [] : [`将一并删除 ${count} 门课程及 ${exceptions} 条调课/停课记录。`]),
    ...(isJsonObject(adjustment) ? adjustmentLines(adjustment, periodsIn(single)).map(say) : []),
  ].join('\n');
}

type PeriodNames = (first: unknown, last: unknown) => string;

/** Names periods as their timetable does: where breaks have places of their own, 第3节 may be the fourth. */
function periodNames(term: Timetable | null): PeriodNames {
  return (first, last) =>
    term
      ? periodRangeLabel(term, Number(first), Number(last))
      : lessonPeriodText(Number(first), Number(last));
}

function adjustmentLines(adjustment: JsonObject, periods: PeriodNames): readonly string[] {
  const { scope, action, target_date: day, target_location: location } = adjustment;
  // Where the end is missing or undefined, the start stands for both: 5 alone is named as 5 to 5.
  const { target_start_period: first, target_end_period: last = first } = adjustment;
  // Parts that were not given come out as undefined, false or '' and are filtered out at the end.
  return [
    `范围：${new Map(Object.entries(scopeLabels)).get(String(scope))}`,
    `操作：${new Map(Object.entries(actionLabels)).get(String(action))}`,
    day && `改到 ${day}`,
    first !== undefined && periods(first, last),
    location && `教室：${location}`,
  ].filter(line => typeof line === 'string' && line !== '') as string[];
}

function detailsOf(item: JsonObject, periods: PeriodNames): readonly string[] {
  const { date, week, start_period: first, end_period: last, has_time: hasTime, start, end } = item;
  // original_date alone does not mark an exception, since lessons carry it too. The line about the
  // original day therefore needs `action` as well.
  const { term_start: termStart, enabled, skip_holidays: skips, original_date: original, action } = item;
  const texts = [
    ['教师', item.teacher],
    ['教室', item.default_location],
    ['教室', item.location],
    ['备注', item.notes],
  ] as const;
  // The order here is the order on the card. has_time is compared with false because courses and
  // terms lack the field, and that must not be read as missing times.
  return [
    ...(date === undefined ? [] : [`${date} · 第${week}周 · ${periods(first, last)}`]),
    ...(hasTime === false ? ['尚未设置节次时间'] : []),
    ...(start === undefined ? [] : [`${clockOf(start)}–${clockOf(end)}`]),
    ...texts.flatMap(([label, text]) => (textForm(text) ? [`${label}：${text}`] : [])),
    ...(termStart === undefined
      ? []
      : [`${termStart} 至 ${item.term_end} · ${item.total_weeks}周 · ${item.timezone}`]),
    ...objectsIn(item.periods).map(({ name, start: from, end: to }) =>
      from ? `${name}：${from}–${to}` : `${name}：未设置时间`,
    ),
    ...(enabled === undefined ? [] : [`状态：${enabled ? '启用' : '停用'}`]),
    ...objectsIn(item.meetings).map(meeting => meetingLine(meeting, periods)),
    ...remindersLine(item.reminders_minutes_before),
    ...(skips === undefined ? [] : [`法定节假日：${skips ? '智能跳过' : '保留课程'}`]),
    ...(original === undefined || action === undefined
      ? []
      : [`原上课日：${original} · ${action === 'cancel' ? '停课记录' : '调课记录'}`]),
    ...(item.target_date === undefined ? [] : [`调整后：${item.target_date}`]),
  ];
}

function meetingLine(meeting: JsonObject, periods: PeriodNames): string {
  const { weekday, start_period: first, end_period: last, week_mask: mask, location } = meeting;
  const weeks = describeWeekPattern(String(mask));
  const day = weekdayLabel(Number(weekday), '周');
  return `${day} ${periods(first, last)} · ${weeks}${location ? ` · ${location}` : ''}`;
}

/**
 * No list gives no line, an empty list gives 提醒：无, and [10, 30] gives 提醒：提前 10、30 分钟.
 */
function remindersLine(value: unknown): readonly string[] {
  const minutes = readList(value);
  if (!minutes) return [];
  return [`提醒：${minutes.length === 0 ? '无' : `提前 ${minutes.join('、')} 分钟`}`];
}

/**
 * A value that is no list gives an empty array, and entries that are no objects are dropped, so
 * callers can map at once.
 */
export function objectsIn(value: unknown): readonly JsonObject[] {
  return (readList(value) ?? []).filter(isJsonObject);
}

/** Cuts 08:00 out of 2027-01-07T08:00:00.000+08:00. */
export function clockOf(moment: unknown): string {
  // Relies on the fixed places of an ISO text: ten characters of date, the T, then five of clock.
  // The offset is not applied, so the clock is the one written in the text.
  return String(moment).slice(11, 16);
}
