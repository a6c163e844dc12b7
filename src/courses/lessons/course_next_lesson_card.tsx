/*
 * Shows one lesson as a button with its countdown, name and details, and hands that same lesson
 * back when clicked. It has no clock of its own: the countdown moves on only when the parent
 * passes a new time.
 */
import type { DateTime } from '../../base/time/date_time.ts';
import { clockText, monthDayText } from '../../calendar_core/days/date_texts.ts';
import { DottedText } from '../../ui_common/text_measure/dotted_text.tsx';
import type { CourseOccurrence } from '../lessons_of_days/course_occurrence.ts';
import styles from './course_next_lesson_card.module.css';
import type { CourseDisplay, LessonActions } from './lesson_actions.ts';
import { lessonDetails } from './lesson_texts.ts';
import { lessonCountdown } from './next_lesson.ts';
import { useCourseColors } from './use_course_colors.tsx';

interface CourseNextLessonCardProps {
  readonly lesson: CourseOccurrence;
  /** The present time by the clocks of the term. */
  readonly now: DateTime;
  readonly display: CourseDisplay;
  readonly onOpen: LessonActions['open'];
}

export function CourseNextLessonCard({ lesson, now, display, onOpen }: CourseNextLessonCardProps) {
  const { course, date, start, hasTime } = lesson;
  const colors = useCourseColors(course.colorValue, 0.12);
  const day = monthDayText(date);
  // The clock time is added to the day only if the lesson has one. Empty or hidden details are
  // already dropped by lessonDetails, so no separator stands alone: with the teacher hidden, a
  // lesson at 08:00 in A201 reads as the day with 08:00, one dot, then A201.
  const details = [hasTime ? `${day} ${clockText(start)}` : day, ...lessonDetails(lesson, display)];
  return (
    <button type="button" className={styles.card} style={colors} onClick={() => onOpen(lesson)}>
      <span className={styles.status}>{lessonCountdown(lesson, now)}</span>
      <span className={styles.name}>{course.name}</span>
      <span className={styles.detail}>
        <DottedText text={details.join(' · ')} />
      </span>
      {display.showNotes && course.notes && <span className={styles.detail}>{course.notes}</span>}
    </button>
  );
}
