/*
 * Picks the days of one week that are to be shown and the lessons on them, and makes two tables: a
 * grid with periods down and days across, and a list with one row for each lesson. Both start from
 * the same filtered and sorted lessons, so a lesson on a hidden weekday is in neither, nor in the
 * count below the title. The workbook also uses the days and the grid to choose its styles.
 */
import type { DateTime } from '../../base/time/date_time.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import type { PeriodTime, Timetable } from '../data/timetable.ts';
import { periodRangeLabel } from '../lessons/lesson_texts.ts';
import type { CourseOccurrence } from '../lessons_of_days/course_occurrence.ts';
import { joined, tableOrNote, timesOfPeriods } from './table_texts.ts';
import type { TimetableExport } from './timetable_export.ts';
import type { Rows } from './timetable_sections.ts';

// The week that a file shows, as tables for people.

export function exportVisibleDays({
  weekStart,
  weekdays,
}: Pick<TimetableExport, 'weekStart' | 'weekdays'>): readonly DateTime[] {
  // The days run from weekStart, so a week that starts on Sunday has Sunday in its first column.
  const days = Array.from({ length: 7 }, (_, at) => weekStart.addDays(at));
  return days.filter(({ weekday }) => weekdays.has(weekday));
}

/** The lessons on the days that are shown, in their order. */
function visibleLessons(timetable: TimetableExport): readonly CourseOccurrence[] {
  // Days are compared by number, since includes would compare date objects by identity. The filter
  // makes a new array, so sorting leaves the timetable's own lessons in their order.
  const days = exportVisibleDays(timetable).map(({ epochDay }) => epochDay);
  return timetable.lessons
    .filter(({ date }) => days.includes(date.epochDay))
    .sort((a, b) => a.date.epochDay - b.date.epochDay || a.meeting.startPeriod - b.meeting.startPeriod);
}

interface GridRow {
  readonly period: PeriodTime;
  /** The lessons that begin in this period, for each day. */
  readonly days: readonly (readonly CourseOccurrence[])[];
}

export function weekGrid(timetable: TimetableExport): readonly GridRow[] {
  const days = exportVisibleDays(timetable);
  const lessons = visibleLessons(timetable);
  // toSorted leaves the term's periods as they are. A lesson over periods 1 and 2 is in the row of
  // period 1 only, and the cell below it does not show it.
  return timetable.term.periods
    .toSorted((a, b) => a.index - b.index)
    .map(period => ({
      period,
      days: days.map(day =>
        lessons.filter(({ date, meeting }) => date.isSameDay(day) && meeting.startPeriod === period.index),
      ),
    }));
}

export function buildWeekGridRows(timetable: TimetableExport): Rows {
  const { term, showDates } = timetable;
  const heads = exportVisibleDays(timetable).map(({ weekday, month, day }) =>
    joined([weekdayLabel(weekday, '周'), showDates && `${month}/${day}`], '\n'),
  );
  // The workbook sets styles, heights and frozen rows by position, so four rows have to come
  // before the periods, also when the subtitle is empty.
  return [
    [`${term.name}课程表`],
    [showDates ? weekText(timetable) : ''],
    [],
    ['节次', ...heads],
    ...weekGrid(timetable).map(({ period, days }) => [
      joined([period.name, timesOfPeriods(term, period.index)], '\n'),
      ...days.map(lessons => lessons.map(lesson => lessonCellText(term, lesson)).join('\n────\n')),
    ]),
  ];
}

/** What stands below the title: "第 3 周 · 2025-09-15—2025-09-21 · 24 节课程" */
function weekText(timetable: TimetableExport): string {
  const { term, weekStart } = timetable;
  // A week outside the term has no number: in a term of four weeks, the fifth is shown by its
  // dates alone.
  const week = term.weekNumberOf(weekStart);
  return joined(
    [
      week >= 1 && week <= term.totalWeeks && `第 ${week} 周`,
      `${weekStart.formatDateKey()}—${weekStart.addDays(6).formatDateKey()}`,
      `${visibleLessons(timetable).length} 节课程`,
    ],
    ' · ',
  );
}

export function lessonCellText(term: Timetable, lesson: CourseOccurrence): string {
  const { course, meeting, location, adjustment } = lesson;
  const { startPeriod, endPeriod } = meeting;
  // Blank texts leave no line. The range of periods is given only for a lesson of more than one,
  // because its row already names the period in which it starts.
  return joined(
    [
      course.name,
      course.teacher.trim(),
      location.trim(),
      course.notes.trim(),
      startPeriod < endPeriod && periodRangeLabel(term, startPeriod, endPeriod),
      adjustment && '调课',
    ],
    '\n',
  );
}

export function buildWeeklyLessonRows(timetable: TimetableExport): Rows {
  const { term, showDates } = timetable;
  const rows = visibleLessons(timetable).map(lesson => {
    const { course, meeting, date, hasTime, location, adjustment } = lesson;
    const { startPeriod, endPeriod } = meeting;
    // The date cell is present or absent together with its heading below, so a row has nine cells
    // or eight. The texts are not trimmed here, unlike those in the grid.
    return [
      ...(showDates ? [date.formatDateKey()] : []),
      weekdayLabel(date.weekday, '周'),
      periodRangeLabel(term, startPeriod, endPeriod),
      hasTime ? timesOfPeriods(term, startPeriod, endPeriod) : '',
      course.name,
      course.teacher,
      location,
      course.notes,
      adjustment ? '调课' : '正常',
    ];
  });
  const header = ['星期', '节次', '时间', '课程名称', '任课教师', '地点', '课程备注', '状态'];
  // Without lessons the note takes the first cell of a single row, which is filled with empty
  // cells to the width of the header.
  return tableOrNote([...(showDates ? ['日期'] : []), ...header], rows, '本周暂无课程');
}
