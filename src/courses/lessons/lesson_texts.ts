import type { DateTime } from '../../base/time/date_time.ts';
import { clockText } from '../../calendar_core/days/date_texts.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import type { PeriodRange } from '../data/period_range.ts';
import type { Timetable } from '../data/timetable.ts';
import type { CourseOccurrence } from '../lessons_of_days/course_occurrence.ts';
import type { CourseDisplay } from './lesson_actions.ts';

/** The periods by number, where the term is not at hand: "第1节", "第1—2节". */
export function lessonPeriodText(start: number, end: number): string {
  return start === end ? `第${start}节` : `第${start}—${end}节`;
}

/** The periods by the names that the user gave: "早读—第1节". */
export function periodRangeLabel({ periods }: Timetable, start: number, end: number): string {
  const nameOf = (index: number) =>
    periods.find(period => period.index === index)?.name.trim() || lessonPeriodText(index, index);
  const [first, last] = [nameOf(start), nameOf(end)];
  if (start === end) return first;
  // The numbers come from the names: a break between periods has a place in the term, but no number.
  const [from, to] = [first, last].map(name => Number(/^第\s*(\d+)\s*节$/.exec(name)?.[1]));
  return from && to ? lessonPeriodText(from, to) : `${first}—${last}`;
}

/** The time from the first to the last of these periods: "08:00—09:35". Empty where they have no times. */
export function periodTimesText({ periods }: Timetable, { startPeriod, endPeriod }: PeriodRange): string {
  const [first, last] = [startPeriod, endPeriod].map(number => periods.find(({ index }) => index === number));
  return first?.hasTimes && last?.hasTimes ? `${first.start}—${last.end}` : '';
}

/** The time of a lesson, "08:00—09:35", or its periods where those have no times. */
export function lessonTimeText({ hasTime, start, end, meeting }: CourseOccurrence): string {
  return hasTime
    ? `${clockText(start)}—${clockText(end)}`
    : lessonPeriodText(meeting.startPeriod, meeting.endPeriod);
}

/** "2026-09-07 周一" */
export function dateKeyWithWeekday(day: DateTime): string {
  return `${day.formatDateKey()} ${weekdayLabel(day.weekday, '周')}`;
}

/** Who teaches a lesson and where, as far as the user wants to see it. */
export function lessonDetails(
  { course, location }: CourseOccurrence,
  { showTeacher, showLocation }: CourseDisplay,
): readonly string[] {
  return [showTeacher ? course.teacher : '', showLocation ? location : ''].filter(text => text !== '');
}
