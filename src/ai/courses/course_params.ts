/*
 * Checks the parameters of an operation before CourseToolExecutor works with them: first the
 * names, then the types, then what single operations need. checkCourseParams throws a FormatError
 * at the first fault; textOf and parseStrictDateField read single values for the modules that
 * carry the operation out.
 */
import { FormatError } from '../../base/text/format_error.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { parseAiDate } from '../dates/tool_dates.ts';
import { isCourseOperation, paramsOfOperation } from './course_operations.ts';

// Errors have a message for the user. The service hears it first, since it may have another try.

const integers = ['total_weeks', 'week_start', 'target_start_period', 'target_end_period'];
const booleans = ['enabled', 'show_in_calendar', 'keep_reminders', 'skip_holidays'];

/** Checks whether the service has given all that an operation needs. */
export function checkCourseParams(operation: string, params: JsonObject): void {
  if (!isCourseOperation(operation)) throw new FormatError(`不支持的课程操作：${operation}`);
  const names = Object.keys(params);
  // A parameter of another operation is refused as well: create_course does not take course_uuid.
  const unknown = names.filter(name => !paramsOfOperation(operation).includes(name));
  if (unknown.length > 0) throw new FormatError(`不支持的课程参数：${unknown.join('、')}`);
  const wrongNumber = integers.find(name => name in params && !Number.isInteger(params[name]));
  if (wrongNumber) throw new FormatError(`${wrongNumber} 必须为整数`);
  const wrongFlag = booleans.find(name => name in params && typeof params[name] !== 'boolean');
  if (wrongFlag) throw new FormatError(`${wrongFlag} 必须为布尔值`);
  if (operation === 'create_timetable' && !('total_weeks' in params && 'name' in params)) {
    throw new FormatError('创建学期需要名称和总周数');
  }
  // Without this check a missing id would make findTimetable fall back on the term that the user
  // speaks of, and that one would be changed or deleted.
  if (/^(?:get|update|delete)_timetable$/.test(operation) && textOf(params, 'timetable_uuid') === '') {
    throw new FormatError('必须提供查询返回的 timetable_uuid');
  }
  const reminders = params.reminders_minutes_before ?? [];
  if (!Array.isArray(reminders) || !reminders.every(Number.isInteger)) {
    throw new FormatError('提醒必须是整数分钟数组');
  }
}

/**
 * A missing value gives '', which callers use to see whether something was said.
 */
export function textOf(params: JsonObject, name: string): string {
  return textForm(params[name])?.trim() ?? '';
}

export function parseStrictDateField(params: JsonObject, name: string): DateTime {
  const text = textOf(params, name);
  const day = parseAiDate(text);
  // Writing the day back must give the same text, so a date in a looser form is refused. A missing
  // date fails too, so callers test for optional ones first.
  if (day?.formatDateKey() !== text) throw new FormatError(`${name} 必须为有效的 YYYY-MM-DD 日期`);
  return day;
}
