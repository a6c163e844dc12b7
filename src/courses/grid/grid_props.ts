import type { DateTime } from '../../base/time/date_time.ts';
import type { Timetable } from '../data/timetable.ts';
import type { CourseDisplay, LessonActions } from '../lessons/lesson_actions.ts';
import type { CourseOccurrence } from '../lessons_of_days/course_occurrence.ts';

/** What a grid shows of a term, week beside week. */
export interface WeekGridProps {
  readonly term: Timetable;
  readonly showWeekends: boolean;
  /**
   * Gives the lessons of whole weeks. It is asked again each time the grid is drawn, and gives the same list as long as
   * nothing in it has changed.
   */
  readonly lessonsBetween: (firstDay: DateTime, lastDay: DateTime) => readonly CourseOccurrence[];
  /** Gives in the same way the lessons that are not held because their day is off. */
  readonly lessonsOnDaysOff?: WeekGridProps['lessonsBetween'] | undefined;
  readonly display: CourseDisplay;
  readonly actions: LessonActions;
  /** The first day of the week that is shown, weekends or not. Another one brings the grid there. */
  readonly week: DateTime;
  /** Called when the user has scrolled to another week, with its first day, weekends or not. */
  readonly onVisibleWeekChanged: (firstDay: DateTime) => void;
  /** How high the periods are; 1 is usual. */
  readonly zoom: number;
  /** Gets the zoom to be stored, shortly after the fingers have let go. */
  readonly onZoomCommitted: (zoom: number) => void;
}

export interface CoursePhoneWeekGridProps extends WeekGridProps {
  /** How many days are in sight. */
  readonly columnsOnScreen: number;
  readonly onDayHeaderTap: (day: DateTime) => void;
}

export type CourseDesktopWeekPagerProps = WeekGridProps;

export interface LessonProps {
  readonly lesson: CourseOccurrence;
  readonly display: CourseDisplay;
  readonly actions: LessonActions;
}

export interface LessonTileProps extends LessonProps {
  /** When the lesson is held, for screen readers: "第1—2节 08:00—09:35". */
  readonly when: string;
}
