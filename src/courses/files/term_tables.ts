/*
 * Turns the records of a term into rows of display text, each table beginning with its header. The
 * builders for exceptions and course details hand their rows to tableOrNote, so an empty list
 * still yields a row with a note. Both describe periods through periodsText, and pieces that are
 * unknown come back empty or false and are dropped by joined, together with their separator.
 */
import { compareTexts } from '../../base/text/compare_texts.ts';
import { parseClockMinutes } from '../../base/time/clock_time.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import { zoneLabel } from '../../ui_common/pickers/time_zones/zone_labels.ts';
import type { CourseMeeting } from '../data/course.ts';
import type { CourseException } from '../data/course_exception.ts';
import type { Timetable } from '../data/timetable.ts';
import { dateKeyWithWeekday, periodRangeLabel } from '../lessons/lesson_texts.ts';
import { exceptionActionNames } from './read_cells.ts';
import { joined, tableOrNote, timesOfPeriods } from './table_texts.ts';
import type { TermRecords, TimetableExport } from './timetable_export.ts';
import type { Rows } from './timetable_sections.ts';
import { formatWeekList } from './week_list.ts';

// These are the tables for people that a file has about the whole term.

export function buildExceptionRows({ term, courses, exceptions }: TermRecords): Rows {
  const header = ['课程名称', '原上课日期', '处理方式', '调整后安排', '地点', '原因', '保留提醒'];
  // An exception whose course is not in the list is still shown, under 未知课程. The cells must follow
  // the order of the header.
  const rows = exceptions.map(exception => [
    courses.find(({ uuid }) => uuid === exception.courseUuid)?.name ?? '未知课程',
    dateKeyWithWeekday(exception.originalDate),
    exceptionActionNames[exception.action],
    exception.action === 'cancel' ? '—' : arrangementText(term, exception),
    exception.targetLocation,
    exception.reason,
    exception.keepReminders ? '是' : '否',
  ]);
  return tableOrNote(header, rows, '暂无调课或停课记录');
}

/** When a lesson is held instead: "2025-09-18 周四 · 第3节 10:00—10:45" */
function arrangementText(term: Timetable, exception: CourseException): string {
  const { targetDate, targetStartPeriod: start, targetEndPeriod: end } = exception;
  // A start that is null or not among the term's periods matches no index. The period part then
  // becomes false, and only the target date remains.
  const isPeriod = term.periods.some(({ index }) => index === start);
  // Without an end, the start serves as both, so 3 alone reads as the third period.
  const periods = start !== null && isPeriod && periodsText(term, start, end ?? start);
  return joined([targetDate && dateKeyWithWeekday(targetDate), periods], ' · ');
}

/**
 * Sorts a copy by name, leaving the caller's list as it was. The rules of a course share one cell,
 * one per line.
 */
export function buildCourseDetailRows({ term, courses }: TermRecords): Rows {
  const header = ['课程名称', '任课教师', '默认地点', '上课安排', '提醒', '课程备注', '状态'];
  const rows = courses
    .toSorted((a, b) => compareTexts(a.name, b.name))
    .map(course => [
      course.name,
      course.teacher,
      course.defaultLocation,
      course.meetings.map(meeting => meetingSummaryText(term, meeting)).join('\n'),
      course.remindersMinutesBefore.map(reminderOffsetText).join('、') || '不提醒',
      course.notes,
      course.enabled ? '启用' : '停用',
    ]);
  return tableOrNote(header, rows, '暂无课程');
}

/** When and where a rule places its lessons: "周一 第1—2节 08:00—09:35 · 第1-8,10周 · A101" */
export function meetingSummaryText(term: Timetable, meeting: CourseMeeting): string {
  const { weekday, startPeriod, endPeriod, weekMask, location } = meeting;
  // The mask 1111 gives 每周, and 1101 a list of its weeks. A mask without any 1, also an empty one,
  // gives false, which becomes 未设置周次 below.
  const weeks = /^1+$/.test(weekMask) ? '每周' : weekMask.includes('1') && `第${formatWeekList(weekMask)}周`;
  const when = `${weekdayLabel(weekday, '周')} ${periodsText(term, startPeriod, endPeriod)}`;
  return joined([when, weeks || '未设置周次', location.trim()], ' · ');
}

/** Periods with their times: "第1—2节 08:00—09:35" */
function periodsText(term: Timetable, start: number, end: number): string {
  // When the times are unknown, joined leaves out the blank too, so the label stands alone.
  return joined([periodRangeLabel(term, start, end), timesOfPeriods(term, start, end)], ' ');
}

/**
 * Picks the largest unit that divides the minutes evenly: 2880 is 2 days, 1500 is 25 hours and 90
 * stays 90 minutes. Zero has to come first, since it would otherwise pass as 0 days.
 */
export function reminderOffsetText(minutes: number): string {
  if (minutes === 0) return '上课时';
  if (minutes % 1440 === 0) return `提前 ${minutes / 1440} 天`;
  return minutes % 60 === 0 ? `提前 ${minutes / 60} 小时` : `提前 ${minutes} 分钟`;
}

/**
 * The start of the exported week matters here only as the day for which the zone's offset is
 * shown; the other values concern the whole term.
 */
export function buildTermInfoRows({ term, courses, exceptions, weekStart }: TimetableExport): Rows {
  const rules = courses.reduce((count, { meetings }) => count + meetings.length, 0);
  return [
    ['项目', '内容'],
    ['学期名称', term.name],
    ['学期日期', `${term.termStart.formatDateKey()}—${term.termEnd.formatDateKey()}`],
    ['学期周数', `${term.totalWeeks} 周`],
    ['每周开始', weekdayLabel(term.weekStart, '周')],
    ['课程时区', termTimezoneLabel(term.timezone, weekStart)],
    ['节次数量', `${term.periods.length} 节`],
    ['课程数量', `${courses.length} 门`],
    ['上课安排', `${rules} 条`],
    ['调课停课', `${exceptions.length} 条`],
  ];
}

/** The zone of a term with its offset on that day: where clocks change, a term has two. */
export function termTimezoneLabel(timezone: string, day: DateTime): string {
  // A blank zone means the same as 'system': the zone of the device on which this runs.
  const zone = timezone.trim();
  return zone === '' || zone === 'system'
    ? zoneLabel(deviceTimeZone().name, day, { name: '系统默认时区' })
    : zoneLabel(zone, day);
}

export function buildPeriodRows({ term }: TermRecords): Rows {
  const rows = term.periods
    .toSorted((a, b) => a.index - b.index)
    .map(({ index, name, start, end }) => {
      const [from, to] = [parseClockMinutes(start), parseClockMinutes(end)];
      // From 08:00 to 08:45 gives 45 minutes. If either time cannot be read, the length stays
      // blank while both times are shown as they are stored.
      const length = from === null || to === null ? '' : `${to - from} 分钟`;
      return [String(index), name, start, end, length];
    });
  // Without periods only the header is left, as no note is added here.
  return [['序号', '节次名称', '开始时间', '结束时间', '时长'], ...rows];
}
