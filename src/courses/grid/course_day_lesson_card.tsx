/*
 * Shows one lesson of a day as a button with its time on one side and a card of details on the
 * other. A click opens the lesson, and the context menu event, which a long press can also send,
 * goes to `adjust` where that action is given.
 */
import type { MouseEvent } from 'react';
import { clockText } from '../../calendar_core/days/date_texts.ts';
import { DottedText } from '../../ui_common/text_measure/dotted_text.tsx';
import { lessonDetails, lessonPeriodText } from '../lessons/lesson_texts.ts';
import { useCourseColors } from '../lessons/use_course_colors.tsx';
import styles from './course_day_lesson_card.module.css';
import { describeWeekPattern } from './describe_week_pattern.ts';
import type { LessonProps } from './grid_props.ts';

/** A lesson among those of its day. A long press adjusts it. */
export function CourseDayLessonCard({ lesson, display, actions: { open, adjust } }: LessonProps) {
  const { course, meeting, start, end, hasTime, adjustment } = lesson;
  // The pattern of weeks comes last, after the details that `display` lets through.
  const details = [...lessonDetails(lesson, display), describeWeekPattern(meeting.weekMask)];
  // The button gets this handler only together with `adjust`. Otherwise the event is left alone
  // and the browser may show its own menu.
  const openMenu = (event: MouseEvent) => {
    event.preventDefault();
    adjust?.(lesson);
  };
  return (
    <button
      type="button"
      className={styles.lesson}
      style={useCourseColors(course.colorValue, 0.12)}
      onClick={() => open(lesson)}
      onContextMenu={adjust && openMenu}
    >
      <span className={styles.time}>
        {hasTime ? clockText(start) : lessonPeriodText(meeting.startPeriod, meeting.endPeriod)}
        {hasTime && <span className={styles.end}>{clockText(end)}</span>}
      </span>
      <span className={styles.card}>
        <span className={styles.head}>
          <span className={styles.name}>{course.name}</span>
          {adjustment && <span className={styles.adjusted}>已调整</span>}
        </span>
        <span className={styles.details}>
          <DottedText text={details.join(' · ')} />
        </span>
        {display.showNotes && course.notes && <span className={styles.notes}>{course.notes}</span>}
      </span>
    </button>
  );
}
