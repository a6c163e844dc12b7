/*
 * Draws one day as a list laid over the rows of its periods: a cell for each period, then the
 * lessons that placedLessons gives a row and a lane, then the line of the present time if the day
 * is today. Cells and lessons name their grid rows themselves, so they can share rows, with the
 * lessons later in the list. Lessons come as lists for the whole week and are narrowed to the day
 * here. The memo compares these lists by identity, so a caller that builds new ones at each
 * drawing defeats it.
 */
import { type ComponentType, type CSSProperties, type MouseEvent, memo } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import { dayText } from '../../calendar_core/days/date_texts.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import type { Timetable } from '../data/timetable.ts';
import type { CourseDisplay, LessonActions } from '../lessons/lesson_actions.ts';
import { lessonTimeText, periodRangeLabel } from '../lessons/lesson_texts.ts';
import { useTermTime } from '../lessons/use_term_time.tsx';
import type { CourseOccurrence } from '../lessons_of_days/course_occurrence.ts';
import type { LessonTileProps } from './grid_props.ts';
import styles from './lesson_column.module.css';
import { placedLessons, rowOfTime } from './placed_lessons.ts';
import { RestingLesson } from './resting_lesson.tsx';

interface LessonColumnProps {
  readonly term: Timetable;
  readonly day: DateTime;
  readonly isToday: boolean;
  /** The lessons of the whole week. */
  readonly lessons: readonly CourseOccurrence[];
  /** The lessons of the week that are not held because their day is off. */
  readonly resting?: readonly CourseOccurrence[] | undefined;
  readonly display: CourseDisplay;
  readonly actions: LessonActions;
  readonly Tile: ComponentType<LessonTileProps>;
  readonly isWide: boolean;
  readonly isAnyWeek: boolean;
}

/**
 * The periods of a day with its lessons. It draws again only for a change of its own, since a busy term has thousands
 * of lessons.
 */
export const LessonColumn = memo(function LessonColumn(props: LessonColumnProps) {
  const { term, day, isToday, lessons, resting = [], display, actions, Tile, isWide, isAnyWeek } = props;
  const { periods } = term;
  // Adding is optional: without `addOn` the cells have no button.
  const { addOn } = actions;
  const dayName = isAnyWeek ? weekdayLabel(day.weekday, '周') : dayText(day);
  const isOutside = !term.covers(day);
  let className = `${styles.day}`;
  // Being outside the term wins over being today, so such a day does not get the look of today,
  // though it still gets the line of the present time.
  if (isOutside) className += ` ${styles.outside}`;
  else if (isToday) className += ` ${styles.today}`;
  // Held and resting lessons are placed together, so that two of them in the same period get lanes
  // side by side instead of covering each other. Which kind a lesson is gets asked again when it
  // is drawn.
  const ofDay = [...lessons, ...resting].filter(({ date }) => date.isSameDay(day));
  return (
    <ul className={className} aria-label={dayName}>
      {periods.map(({ index, name }, row) => (
        <EmptyCell
          key={index}
          label={`${dayName} ${name}${isOutside ? '（学期外）' : ''}`}
          row={row}
          isWide={isWide}
          onAdd={addOn && (() => addOn(day, index))}
        />
      ))}
      {placedLessons(ofDay, periods).map(({ lesson, row, rowCount, lane, laneCount }) => (
        <li
          key={lesson.key}
          data-lesson
          className={laneCount > 1 ? `${styles.lesson} ${styles.beside}` : styles.lesson}
          style={
            {
              gridRow: `${row + 1} / span ${rowCount}`,
              '--lane': lane,
              '--lane-count': laneCount,
            } as CSSProperties
          }
        >
          {resting.includes(lesson) ? (
            <RestingLesson lesson={lesson} actions={actions} />
          ) : (
            <Tile {...{ lesson, display, actions }} when={whenOf(lesson, term)} />
          )}
        </li>
      ))}
      {isToday && <NowLine term={term} />}
    </ul>
  );
});

/**
 * Builds the text for screen readers from the range of periods and, where the lesson has them, its
 * clock times. Without times, the trim takes away the space left at the end.
 */
function whenOf(lesson: CourseOccurrence, term: Timetable): string {
  const { startPeriod, endPeriod } = lesson.meeting;
  const times = lesson.hasTime ? lessonTimeText(lesson) : '';
  return `${periodRangeLabel(term, startPeriod, endPeriod)} ${times}`.trim();
}

interface EmptyCellProps {
  readonly label: string;
  readonly row: number;
  readonly isWide: boolean;
  readonly onAdd: (() => void) | undefined;
}

/**
 * On a wide window the first mouse click has a `detail` of 1 and does nothing, and the double
 * click adds. A click made by a key has a `detail` of 0 and adds at once. On a narrow window a
 * click adds whatever its `detail`.
 */
function EmptyCell({ label, row, isWide, onAdd }: EmptyCellProps) {
  // Rows are counted from 0 here, but grid lines from 1.
  const place = { gridRow: row + 1 };
  if (!onAdd) return <li className={styles.cell} style={place} aria-label={label} />;
  // With a mouse, a single click would come by accident. Keys and screen readers have no second one.
  const click = ({ detail }: MouseEvent) => (!isWide || detail === 0) && onAdd();
  return (
    <li className={styles.cell} style={place}>
      <button
        type="button"
        className={styles.add}
        tabIndex={-1}
        aria-label={label}
        onClick={click}
        onDoubleClick={isWide ? onAdd : undefined}
      />
    </li>
  );
}

/** The line of the present time. There is none between periods. */
function NowLine({ term }: { readonly term: Timetable }) {
  const row = rowOfTime(term.periods, useTermTime(term));
  // The fraction of a row becomes a share of the whole height, which fits as long as all rows are
  // equally high: row 2.5 of 10 periods lies at 25%. The test is for null, since row 0 is a real
  // place at the top.
  const top = row !== null && `${(100 * row) / term.periods.length}%`;
  return top && <li aria-hidden className={styles.now} style={{ top }} />;
}
