import { type CSSProperties, Fragment } from 'react';
import { DateTime } from '../../../../base/time/date_time.ts';
import { weekdayLabel } from '../../../../calendar_core/days/weeks.ts';
import { cssColor } from '../../../../ui_common/look/color.ts';
import { OneByOne } from '../parts/one_by_one.tsx';
import { placeSideBySide } from '../parts/place_side_by_side.ts';
import { Press } from '../parts/press.tsx';
import type { WidgetLesson, WidgetTimetable } from '../widget_content.ts';
import styles from './week_of_lessons.module.css';

interface WeekOfLessonsProps {
  readonly timetable: WidgetTimetable;
  /** The first day of the week, as `epochDay`, and today. */
  readonly firstDay: number;
  readonly today: number;
  readonly showsPlaces: boolean;
}

/** The lessons of a week. Saturday and Sunday are there only when they have some. */
export function WeekOfLessons({ timetable, firstDay, today, showsPlaces }: WeekOfLessonsProps) {
  const { periods } = timetable;
  const lessons = timetable.lessons.filter(hasPlace);
  const ofWeek = lessons.filter(({ day }) => day >= firstDay && day < firstDay + 7);
  const days = [0, 1, 2, 3, 4, 5, 6]
    .map(place => DateTime.ofEpochDay(firstDay + place))
    .filter(({ weekday, epochDay }) => weekday < 6 || ofWeek.some(({ day }) => day === epochDay));
  // All weeks show the same periods, so that no lesson moves when the user turns to another one.
  const firstPeriod = Math.min(...lessons.map(lesson => lesson.firstPeriod));
  const shownPeriods = periods.slice(firstPeriod, Math.max(...lessons.map(lesson => lesson.lastPeriod)) + 1);
  return (
    <div
      className={showsPlaces ? `${styles.week} ${styles.high}` : styles.week}
      style={{ '--days': days.length, '--periods': shownPeriods.length } as CSSProperties}
    >
      <span className={styles.corner}>时间</span>
      {days.map(({ epochDay, weekday, day }, column) => (
        <Press
          key={epochDay}
          target={{ type: 'event', day: epochDay }}
          className={epochDay === today ? `${styles.head} ${styles.today}` : styles.head}
          style={{ gridColumn: column + 2 }}
        >
          {`${weekdayLabel(weekday, '周')} ${day}`}
        </Press>
      ))}
      {shownPeriods.map((start, row) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a period is its place.
        <span key={row} className={styles.period} style={{ gridRow: row + 2 }}>
          {start}
        </span>
      ))}
      <OneByOne>
        {days.map(({ epochDay }, column) => (
          <Fragment key={epochDay}>
            {placeSideBySide(ofWeek.filter(({ day }) => day === epochDay).map(pieceOf)).map(
              ({ lesson, from, minutes, lane, laneCount }) => (
                <Press
                  key={lesson.key}
                  target={lesson.target}
                  className={lesson.isDimmed ? `${styles.lesson} ${styles.dimmed}` : styles.lesson}
                  style={
                    {
                      '--item': cssColor(lesson.color),
                      gridArea: `${from - firstPeriod + 2} / ${column + 2} / span ${minutes}`,
                      width: `calc(${100 / laneCount}% - 2px)`,
                      marginLeft: `calc(${(100 * lane) / laneCount}% + 1px)`,
                    } as CSSProperties
                  }
                >
                  <b className={styles.title}>{lesson.title}</b>
                  {showsPlaces && <span className={styles.place}>{lesson.place}</span>}
                </Press>
              ),
            )}
          </Fragment>
        ))}
      </OneByOne>
    </div>
  );
}

/** Whether the term still has the periods of a lesson. */
function hasPlace({ firstPeriod, lastPeriod }: WidgetLesson): boolean {
  return firstPeriod >= 0 && lastPeriod >= firstPeriod;
}

/** A lesson in the form in which items of a day are placed, with periods for minutes. */
function pieceOf(lesson: WidgetLesson) {
  const { firstPeriod: from, lastPeriod } = lesson;
  return { lesson, from, minutes: lastPeriod - from + 1 };
}
