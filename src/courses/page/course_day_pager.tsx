/*
 * Shows a term as a row of day pages, one for each day from its start to its end. The pager works
 * with indexes and the page with dates, so a turn of the pager becomes a date and goes to
 * page.selectDate, and the new selectedDate comes back as the index. A mouse drag takes the same
 * way, one day at a time. Each day page gets its lessons from the two list functions it is handed.
 */
import { memo, useRef } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import { monthDayText } from '../../calendar_core/days/date_texts.ts';
import { firstDayOfWeek, weekdayLabel } from '../../calendar_core/days/weeks.ts';
import type { Gesture } from '../../ui_common/drag/pointer_press.ts';
import { useGestures } from '../../ui_common/drag/use_gestures.tsx';
import { Pager } from '../../ui_common/pager/pager.tsx';
import type { Timetable } from '../data/timetable.ts';
import { CourseDayLessonCard } from '../grid/course_day_lesson_card.tsx';
import { CourseEmptyDay } from '../grid/course_empty_day.tsx';
import { RestingLesson } from '../grid/resting_lesson.tsx';
import { CourseNowNextCard } from '../lessons/course_now_next_card.tsx';
import type { CourseDisplay, LessonActions } from '../lessons/lesson_actions.ts';
import { lessonTimeText } from '../lessons/lesson_texts.ts';
import type { LessonsBetween } from '../lessons/next_lesson.ts';
import styles from './course_day_pager.module.css';
import type { CourseTimetablePage } from './timetable_page.ts';

interface CourseDayPagerProps {
  readonly page: CourseTimetablePage;
  readonly term: Timetable;
}

/** The days of the term side by side, with the lessons of each. */
export function CourseDayPager({ page, term }: CourseDayPagerProps) {
  const { selectedDate, today, lessonsBetween, lessonsOnDaysOff, display, actions } = page;
  // Index 0 is termStart. A term from 31 August to 11 October has 41 days between its ends, so
  // there are 42 pages, and 9 September is index 9. Without the added 1, the last day would have
  // no page.
  const { termStart, termEnd } = term;
  const area = useRef<HTMLDivElement>(null);
  useGestures(area, press => turnsDays(press, days => page.selectDate(selectedDate.addDays(days))), true);
  // The key makes a new pager for another term, since the same index means another date there.
  return (
    <div ref={area} className={styles.days}>
      <Pager
        key={term.uuid}
        index={selectedDate.daysSince(termStart)}
        count={termEnd.daysSince(termStart) + 1}
        onIndexChange={index => page.selectDate(termStart.addDays(index))}
        page={index => (
          <DayPage
            index={index}
            isToday={termStart.addDays(index).isSameDay(today)}
            {...{ term, lessonsBetween, lessonsOnDaysOff, display, actions }}
            onOpenNext={page.openOnItsDay}
          />
        )}
      />
    </div>
  );
}

/** How far a mouse must move to turn the day, in pixels. */
const farEnough = 48;

/** Turns the days by a mouse. Fingers and trackpads scroll. */
function turnsDays({ clientX }: PointerEvent, turn: (days: 1 | -1) => void): Gesture {
  // Belongs to one press and starts at 0, so a click without a move turns nothing.
  let distance = 0;
  return {
    rest: 0,
    cursor: 'grabbing',
    isScrolling: true,
    begin() {},
    move({ left }) {
      distance = left - clientX;
    },
    end() {
      // From 400 to 340 the distance is -60, and the next day comes; to the right, the day before.
      // 47 pixels do nothing, 48 are enough, and a longer drag still turns a single day.
      if (Math.abs(distance) >= farEnough) turn(distance < 0 ? 1 : -1);
    },
    // Nothing to undo, because a day is turned at the end of a drag and not during it.
    cancel() {},
  };
}

/**
 * These props are compared by identity before a day is drawn again. The functions and objects
 * among them must therefore stay the same while nothing has changed, or the memo saves no work.
 */
interface DayPageProps {
  /** The place of the day in the term, from 0. */
  readonly index: number;
  /**
   * A boolean instead of today's date: when the date changes, this prop changes just for the day
   * that was today and the one that now is.
   */
  readonly isToday: boolean;
  readonly term: Timetable;
  readonly lessonsBetween: LessonsBetween;
  readonly lessonsOnDaysOff: LessonsBetween;
  readonly display: CourseDisplay;
  readonly actions: LessonActions;
  readonly onOpenNext: LessonActions['open'];
}

/** One day with its lessons. It is not drawn again when another day is chosen. */
const DayPage = memo(function DayPage(props: DayPageProps) {
  const { index, isToday, term, lessonsBetween, lessonsOnDaysOff, display, actions, onOpenNext } = props;
  const day = term.termStart.addDays(index);
  const week = firstDayOfWeek(day, term.weekStart);
  // The whole week is asked for because the card above shows its number of lessons. The lessons of
  // the day are then picked out of that list.
  const lessonsOfWeek = lessonsBetween(week, week.addDays(6));
  const lessons = lessonsOfWeek.filter(({ date }) => date.isSameDay(day));
  // These lessons are listed after the others but left out of the count in the title. The empty
  // day appears when both lists are empty.
  const resting = lessonsOnDaysOff(day, day);
  // Can be missing; then the empty day gets no onAdd either.
  const { addOn } = actions;
  return (
    <section className={styles.day}>
      <CourseNowNextCard
        weekNumber={term.weekNumberOf(week)}
        weekLessonCount={lessonsOfWeek.length}
        {...{ term, lessonsBetween, display }}
        onOpen={onOpenNext}
      />
      <h2 className={styles.title}>
        {isToday ? '今天' : dayTitle(day)}
        <span className={styles.count}>{lessons.length} 门课</span>
      </h2>
      {lessons.length + resting.length > 0 ? (
        <ul className={styles.lessons}>
          {lessons.map(lesson => (
            <li key={lesson.key}>
              <CourseDayLessonCard {...{ lesson, display, actions }} />
            </li>
          ))}
          {resting.map(lesson => (
            <li key={lesson.key}>
              <RestingLesson lesson={lesson} actions={actions} when={lessonTimeText(lesson)} />
            </li>
          ))}
        </ul>
      ) : (
        <CourseEmptyDay onAdd={addOn && (() => addOn(day, 1))} />
      )}
    </section>
  );
});

/** "9月8日 · 周一" */
function dayTitle(day: DateTime): string {
  return `${monthDayText(day)} · ${weekdayLabel(day.weekday, '周')}`;
}
