import { DateTime } from '../../base/time/date_time.ts';
import { formatTimeRange } from '../../calendar_core/days/date_texts.ts';
import type { Timetable } from '../../courses/data/timetable.ts';
import type { CourseOccurrence } from '../../courses/lessons_of_days/course_occurrence.ts';
import { comingLessons } from '../cards/days/course_of_day.ts';
import type { ComingRows } from './coming_rows.ts';
import type { SummaryRow } from './summary_row.ts';

/** The lessons that are held now or later today or, once all of today are over, those of tomorrow. */
export interface CourseSummary extends ComingRows {
  /** Name of the current terms; empty when there is none. */
  readonly termName: string;
}

/** `lessons` are those of today and tomorrow. */
export function buildCourseSummary(
  terms: readonly Timetable[],
  lessons: readonly CourseOccurrence[],
  instant: number,
): CourseSummary {
  const [term] = terms;
  if (!term) return { termName: '', isTodayOver: false, rows: [] };
  const now = DateTime.inZone(instant, term.zone);
  const ofToday = lessons.filter(({ date }) => date.isSameDay(now));
  const coming = comingLessons(ofToday, now);
  const isTodayOver = ofToday.length > 0 && coming.length === 0;
  const shown = isTodayOver ? lessons.filter(lesson => !ofToday.includes(lesson)) : coming;
  return {
    termName: terms.map(({ name }) => name).join('、'),
    isTodayOver,
    rows: shown.map(lesson => lessonRow(lesson, isTodayOver ? '明天' : '')),
  };
}

function lessonRow(lesson: CourseOccurrence, trailing: string): SummaryRow {
  const { key, course, hasTime, start, end, location } = lesson;
  const time = hasTime ? formatTimeRange(start, end, '–') : '时间待定';
  return {
    key,
    title: course.name,
    line: location ? `${time} · ${location}` : time,
    trailing,
    isStarred: false,
    color: null,
    source: { kind: 'lesson', key },
    date: null,
  };
}
