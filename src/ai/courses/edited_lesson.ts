/*
 * Turns the service's parameters into a LessonAdjustment for one lesson and fills gaps from the
 * lesson and its earlier adjustment. Scope and action have to be named, and a target day and
 * periods must lie within the term; otherwise a FormatError is thrown.
 */
import { FormatError } from '../../base/text/format_error.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import type { CourseAdjustmentScope, LessonAdjustment } from '../../courses/data/adjust_lesson.ts';
import type { CourseExceptionAction } from '../../courses/data/course_exception.ts';
import type { Timetable } from '../../courses/data/timetable.ts';
import type { CourseOccurrence } from '../../courses/lessons_of_days/course_occurrence.ts';
import { parseStrictDateField, textOf } from './course_params.ts';

/**
 * The keys are also the values that lessonAdjustment accepts from the service.
 */
export const scopeLabels: Readonly<Record<CourseAdjustmentScope, string>> = {
  occurrence: '仅这一次',
  future: '本次及以后',
  wholeCourse: '整门课程',
};
export const actionLabels: Readonly<Record<CourseExceptionAction, string>> = {
  cancel: '停课',
  reschedule: '调课',
  override: '修改课堂信息',
};

/** Reads what is to become of a lesson. It keeps its time and place unless the service says otherwise. */
export function lessonAdjustment(
  lesson: CourseOccurrence,
  term: Timetable,
  params: JsonObject,
): LessonAdjustment {
  const scope = keyIn(scopeLabels, params.scope);
  const action = keyIn(actionLabels, params.action);
  if (!scope || !action) {
    throw new FormatError(
      '必须明确 scope（occurrence/future/wholeCourse）和 action（cancel/reschedule/override）',
    );
  }
  const hasDay = textOf(params, 'target_date') !== '';
  const day = hasDay ? parseStrictDateField(params, 'target_date') : lesson.date;
  const { meeting, adjustment } = lesson;
  const { target_start_period: from = meeting.startPeriod } = params;
  // Keeps the length: a lesson in periods 3–4 that moves to 5 ends at 5 + 4 − 3 = 6.
  const { target_end_period: to = Number(from) + meeting.endPeriod - meeting.startPeriod } = params;
  const [first, last] = [Number(from), Number(to)];
  const areInTerm = first >= 1 && last >= first && last <= term.periods.length;
  // The term is asked about a day that the service named, not about the lesson's own.
  if (!areInTerm || (hasDay && !term.covers(day))) throw new FormatError('目标日期或节次超出学期范围');
  if (action === 'reschedule' && !hasDay) throw new FormatError('调课必须指定 target_date');

  // Reminders stay unless false is said now or, with nothing said now, was said in the earlier
  // adjustment.
  const { keep_reminders: keepReminders = adjustment?.keepReminders } = params;
  const common = {
    ...{ scope, action, reason: textOf(params, 'reason') },
    keepReminders: keepReminders !== false,
  };
  // A cancellation passes the checks above too, but it carries no target day, periods or place.
  if (action === 'cancel') return common;
  return {
    ...common,
    targetDate: day,
    targetPeriods: [first, last],
    targetLocation: textOf(params, 'target_location') || adjustment?.targetLocation,
  };
}

/**
 * Compares with the listed keys instead of indexing by the value, so a word such as toString is
 * not taken for a key.
 */
function keyIn<Key extends string>(labels: Readonly<Record<Key, string>>, value: unknown): Key | undefined {
  return (Object.keys(labels) as Key[]).find(key => key === value);
}
