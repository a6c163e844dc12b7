/*
 * Builds a new or changed term from a given one and the service's parameters. editedTimetable
 * works out the start and the number of weeks, checks them, lays the parameters over the term's
 * JSON and reads the result back. Periods go through readPeriods, which checks their numbering and
 * times. Faults are thrown as FormatError.
 */
import { FormatError } from '../../base/text/format_error.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { readList, textForm } from '../../base/text/stored_values.ts';
import { isZoneName } from '../../calendar_core/time/zone_database.ts';
import { validatePeriodTimes } from '../../courses/data/period_times.ts';
import { PeriodTime, Timetable } from '../../courses/data/timetable.ts';
import { parseStrictDateField, textOf } from './course_params.ts';

const mostPeriods = 32;

/**
 * Changes a term as the service wants it. Only the fields that it names are checked: others may come from elsewhere.
 */
export function editedTimetable(term: Timetable, params: JsonObject, isNew: boolean): Timetable {
  if ((isNew || 'name' in params) && textOf(params, 'name') === '')
    throw new FormatError('课程表名称不能为空');
  const { termStart, weekStart, totalWeeks } = term;
  // Changing the start alone keeps the number of weeks, so the last day moves along.
  const start = isNew || 'term_start' in params ? parseStrictDateField(params, 'term_start') : termStart;
  const end = 'term_end' in params ? parseStrictDateField(params, 'term_end') : null;
  // A term stores its weeks, from which its last day follows.
  const weeksUntilEnd = end ? Math.ceil((end.daysSince(start) + 1) / 7) : totalWeeks;
  // A given total_weeks wins over the weeks worked out from term_end. With a start of 2027-03-01,
  // an end of 2027-03-07 gives 7 / 7 = 1 week, and 2027-03-08 gives 2.
  const fields = { total_weeks: weeksUntilEnd, week_start: weekStart, ...params };
  const isWithin = (value: unknown, most: number) => Number(value) >= 1 && Number(value) <= most;
  // weeksUntilEnd is tested apart from total_weeks, so an end before the start is refused even if
  // the service also gives a valid number of weeks.
  if (weeksUntilEnd < 1 || !isWithin(fields.total_weeks, 60) || !isWithin(fields.week_start, 7)) {
    throw new FormatError('请检查学期起止日期、周数（1–60）和每周起始日');
  }
  if ('timezone' in params && !isZoneName(textOf(params, 'timezone'))) {
    throw new FormatError('请使用有效的 IANA 时区名称，例如 Asia/Shanghai');
  }
  const { unknownFields, periods } = term;
  const read = Timetable.fromJson({
    ...term.toJson(),
    ...fields,
    uuid: term.uuid,
    term_start: start.formatDateKey(),
  });
  // Periods are replaced as a whole, and the unknown fields stay those of the term, whatever the
  // parameters hold.
  return read.copyWith({
    unknownFields,
    periods: 'periods' in params ? readPeriods(params.periods) : periods,
  });
}

function readPeriods(value: unknown): readonly PeriodTime[] {
  // An entry without an index takes its place in the list. Given numbers are not sorted: 2, 1 is
  // refused below, and so is an empty list.
  const periods = (readList(value) ?? []).filter(isJsonObject).map(({ index, name, start, end }, at) =>
    PeriodTime.fromJson({
      index: index ?? at + 1,
      name: textForm(name)?.trim() || `第${at + 1}节`,
      start: start ?? '',
      end: end ?? '',
    }),
  );
  const isNumbered = periods.every(({ index }, at) => index === at + 1);
  if (!isNumbered || periods.length < 1 || periods.length > mostPeriods) {
    throw new FormatError(`节次必须从 1 连续编号，数量为 1–${mostPeriods}`);
  }
  const problem = validatePeriodTimes(periods);
  if (problem) throw new FormatError(problem);
  return periods;
}
