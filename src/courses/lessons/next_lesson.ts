import type { DateTime } from '../../base/time/date_time.ts';
import { clockText, monthDayText } from '../../calendar_core/days/date_texts.ts';
import { nearDayWord } from '../../calendar_core/days/relative_day_word.ts';
import type { CourseOccurrence } from '../lessons_of_days/course_occurrence.ts';
import { lessonPeriodText } from './lesson_texts.ts';

/** Gives the lessons of one term from the first to the last day, both included, in their order. */
export type LessonsBetween = (firstDay: DateTime, lastDay: DateTime) => readonly CourseOccurrence[];

/**
 * The lesson that is held now or comes next, within so many days after today. One without times is over when its day
 * is. Here and below, `now` is a moment as the clocks of the term show it.
 */
export function nextLesson(
  lessonsBetween: LessonsBetween,
  now: DateTime,
  days: number,
): CourseOccurrence | null {
  const today = now.date;
  return (
    lessonsBetween(today, today.addDays(days)).find(({ hasTime, end }) => !hasTime || end.isAfter(now)) ??
    null
  );
}

/** When a lesson is held: "正在上课", "今天 10:00", "明天 第1—2节", "9月8日 08:00" */
export function describeNextLessonWhen(lesson: CourseOccurrence, now: DateTime): string {
  if (isHeld(lesson, now)) return '正在上课';
  const { hasTime, start, date, meeting } = lesson;
  const time = hasTime ? clockText(start) : lessonPeriodText(meeting.startPeriod, meeting.endPeriod);
  const day = nearDayWord(date.daysSince(now), 0, 1) ?? monthDayText(date);
  return `${day} ${time}`;
}

/** How long it is until a lesson: "正在上课", "5 分钟后", "3 小时后", "2 天后"; its periods where those have no times. */
export function lessonCountdown(lesson: CourseOccurrence, now: DateTime): string {
  const { hasTime, start, meeting } = lesson;
  if (!hasTime) return lessonPeriodText(meeting.startPeriod, meeting.endPeriod);
  if (isHeld(lesson, now)) return '正在上课';
  const minutes = Math.floor((start.instant - now.instant) / 60_000);
  // Days are counted by the calendar: on Friday evening, Monday is three days away.
  if (minutes >= 24 * 60) return `${start.daysSince(now)} 天后`;
  if (minutes >= 60) return `${Math.floor(minutes / 60)} 小时后`;
  return `${Math.max(1, minutes)} 分钟后`;
}

function isHeld({ hasTime, start, end }: CourseOccurrence, now: DateTime): boolean {
  return hasTime && !start.isAfter(now) && end.isAfter(now);
}
