import { FormatError } from '../../base/text/format_error.ts';
import { isJsonObject } from '../../base/text/json_object.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { compactDateKey } from '../../calendar_core/days/calendar_dates.ts';
import { dayText } from '../../calendar_core/days/date_texts.ts';
import type { StatutoryDayTable } from '../../calendar_core/days/statutory_day_table.ts';
import { announcedHolidays } from '../../special_days/festivals/days_off/holiday_periods.ts';
import type { DaySpan } from '../../storage/day_changes.ts';
import { WorkdayRules } from '../../tools/date_calc/workday_rules.ts';
import { formatLeaveRange } from './leave_guide.ts';
import { isFinished, parseAiDate } from './tool_dates.ts';

interface MarkedDay {
  readonly date: DateTime;
  /** Whether it is a day off, 休, or a working day, 班. */
  readonly mark: unknown;
}

const noWorkdays = '该节假日前后没有需要补班的调休上班日。';

/**
 * Tells on which days people work in exchange for days off. The days off come first where the question is about them.
 */
export function specialWorkdaysText(
  table: StatutoryDayTable,
  read: unknown,
  asksForDaysOff: boolean,
): string {
  const days = isFinished(read) ? readMarkedDays(read.workday_list) : listMarkedDays(table, read);
  const datesOf = (wanted: string) => days.filter(({ mark }) => mark === wanted).map(({ date }) => date);
  const workdays = [...new Set(datesOf('班').map(date => date.formatDateKey()))].sort();
  const holidays = asksForDaysOff ? new Set(datesOf('休').map(date => holidayText(table, date))) : [];
  const lines = [
    ...holidays,
    ...(workdays.length > 0 ? ['调休上班日（需要补班）：', ...workdays.map(day => `- ${day}`)] : []),
  ];
  if (lines.length === 0) throw new FormatError(singleDayText(read, datesOf('休').length > 0) ?? noWorkdays);
  return lines.join('\n');
}

/** Answers a question about one day that is no makeup workday, such as 后天上班吗. Null for other questions. */
function singleDayText(ranges: unknown, isHoliday: boolean): string | null {
  const [range, ...others] = Array.isArray(ranges) ? ranges.filter(isJsonObject) : [];
  const [day, last] = [parseAiDate(range?.start), parseAiDate(range?.end)];
  if (!day || !last?.isSameDay(day) || others.length > 0) return null;
  if (isHoliday) return `${dayText(day)}放假，不用上班。`;
  return `${dayText(day)}是${day.weekday > 5 ? '周末，照常休息' : '工作日，照常上班'}。`;
}

/**
 * The marked days in the ranges that the service has read. A range may also name a day of the holiday that is meant.
 */
function listMarkedDays(table: StatutoryDayTable, ranges: unknown): readonly MarkedDay[] {
  if (!Array.isArray(ranges)) throw new FormatError('无法解析日期区间');
  const rules = new WorkdayRules(table, true);
  const days = ranges
    .filter(isJsonObject)
    .filter(({ start, end }) => start && end)
    .map(range => {
      const [start, end] = [parseAiDate(range.start), parseAiDate(range.end)];
      if (!start || !end) throw new FormatError('日期格式错误');
      const marked = markedDaysBetween(table, start, end, parseAiDate(range.holiday_date));
      return { marked, isUnpublished: rules.isUnpublished(start, end) };
    });
  const marked = days.flatMap(range => range.marked);
  // Days off that are not published yet may still come: to say that there are none would be a guess.
  if (marked.length === 0 && days.some(({ isUnpublished }) => isUnpublished)) {
    throw new FormatError('暂无节假日安排数据');
  }
  return marked;
}

function markedDaysBetween(
  table: StatutoryDayTable,
  start: DateTime,
  end: DateTime,
  holiday: DateTime | null,
): readonly MarkedDay[] {
  const [first, last] = [compactDateKey(start), compactDateKey(end)];
  return [...table.snapshot.days]
    .filter(([key]) => key >= first && key <= last)
    .flatMap(([key, mark]) => {
      const date = DateTime.parse(key);
      if (!date) return [];
      const belongs =
        !holiday ||
        (mark === '班'
          ? makeupWorkdayBelongsToHoliday(table, date, holiday)
          : holds(restRunAround(table, date), holiday));
      return belongs ? [{ date, mark }] : [];
    });
}

function readMarkedDays(list: unknown): readonly MarkedDay[] {
  return (Array.isArray(list) ? list : [])
    .filter(isJsonObject)
    .flatMap(({ date: text, work_state: mark }) => {
      const date = parseAiDate(text);
      return date ? [{ date, mark }] : [];
    });
}

function holidayText(table: StatutoryDayTable, day: DateTime): string {
  const { first, last } = restRunAround(table, day);
  const range = formatLeaveRange(DateTime.ofEpochDay(first), DateTime.ofEpochDay(last));
  return `官方假期：${range}，共 ${last - first + 1} 天`;
}

const mostDaysAway = 30;

/**
 * Tells whether a makeup workday belongs to a holiday. For years that are newer than the app no table says so: there
 * the nearest holiday counts.
 */
export function makeupWorkdayBelongsToHoliday(
  table: StatutoryDayTable,
  workday: DateTime,
  holiday: DateTime,
): boolean {
  const dayOff =
    DateTime.parse(announcedHolidays[compactDateKey(workday)] ?? '') ??
    Array.from({ length: mostDaysAway }, (_, index) => [index + 1, -index - 1])
      .flat()
      .map(days => workday.addDays(days))
      .find(day => table.statutoryDayMark(day) === '休');
  return !dayOff || holds(restRunAround(table, dayOff), holiday);
}

/** The statutory days off in a row that a day belongs to. */
function restRunAround(table: StatutoryDayTable, { epochDay }: DateTime): DaySpan {
  const isOff = (day: number) => table.statutoryDayMark(DateTime.ofEpochDay(day)) === '休';
  let { first, last } = { first: epochDay, last: epochDay };
  while (isOff(first - 1)) first--;
  while (isOff(last + 1)) last++;
  return { first, last };
}

function holds({ first, last }: DaySpan, { epochDay }: DateTime): boolean {
  return epochDay >= first && epochDay <= last;
}
