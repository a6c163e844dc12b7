/*
 * Draws seven buttons from the first day on and counts the given lessons into them by date. The
 * selection is held by the caller: a click only reports its day, and the pressed chip changes once
 * that day comes back as a prop.
 */
import type { DateTime } from '../../base/time/date_time.ts';
import { monthDayText } from '../../calendar_core/days/date_texts.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import { Spoken } from '../../ui_common/cards/spoken.tsx';
import type { CourseOccurrence } from '../lessons_of_days/course_occurrence.ts';
import styles from './course_day_chips.module.css';

interface CourseDayChipsProps {
  /** The first day of the week that is shown. */
  readonly firstDay: DateTime;
  /**
   * May lie outside the seven days; then no chip is pressed.
   */
  readonly selected: DateTime;
  /** Today by the clocks of the term. */
  readonly today: DateTime;
  /** The lessons of these seven days. */
  readonly lessons: readonly CourseOccurrence[];
  readonly onSelect: (day: DateTime) => void;
}

/** The days of a week, with dots for their lessons, above the list of one day. */
export function CourseDayChips({ firstDay, selected, today, lessons, onSelect }: CourseDayChipsProps) {
  return (
    <div className={styles.chips}>
      {Array.from({ length: 7 }, (_, column) => {
        // Column 0 is the first day itself and column 6 the last, so the caller decides on which
        // weekday the row begins.
        const day = firstDay.addDays(column);
        return (
          <DayChip
            key={day.epochDay}
            day={day}
            lessonCount={lessons.filter(({ date }) => date.isSameDay(day)).length}
            isSelected={day.isSameDay(selected)}
            isToday={day.isSameDay(today)}
            onClick={() => onSelect(day)}
          />
        );
      })}
    </div>
  );
}

interface DayChipProps {
  readonly day: DateTime;
  readonly lessonCount: number;
  readonly isSelected: boolean;
  readonly isToday: boolean;
  readonly onClick: () => void;
}

/**
 * The dots are one span that is 5 pixels wide per lesson and stops at three: 2 lessons give 10, 3
 * or more give 15, and 0 leaves no width. The text handed to Spoken has the full count.
 */
function DayChip({ day, lessonCount, isSelected, isToday, onClick }: DayChipProps) {
  const weekday = weekdayLabel(day.weekday);
  return (
    <button
      type="button"
      className={`${styles.chip} ${isToday ? styles.today : ''}`}
      aria-pressed={isSelected}
      onClick={onClick}
    >
      <Spoken as={`${weekday} ${monthDayText(day)} ${lessonCount}门课`}>
        <span className={styles.weekday}>{weekday}</span>
        <span className={styles.number}>{day.day}</span>
        <span className={styles.dots} style={{ width: Math.min(3, lessonCount) * 5 }} />
      </Spoken>
    </button>
  );
}
