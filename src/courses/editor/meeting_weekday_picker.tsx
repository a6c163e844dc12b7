/*
 * Shows the seven days as toggle buttons and reports the whole new selection, with no state of its
 * own. The last chosen day cannot be taken away.
 */
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import styles from './meeting_weekday_picker.module.css';

interface MeetingWeekdayPickerProps {
  /** What a screen reader says. */
  readonly label?: string;
  /** 1 Monday to 7 Sunday, in this order; at least one. */
  readonly value: readonly number[];
  readonly onChange: (weekdays: readonly number[]) => void;
}

const week = [1, 2, 3, 4, 5, 6, 7];

export function MeetingWeekdayPicker({ label = '上课日', value, onChange }: MeetingWeekdayPickerProps) {
  function toggle(weekday: number): void {
    // A day stays if it was chosen or was clicked, but not both: with 1 and 3 chosen, clicking 2
    // gives 1, 2, 3 and clicking 3 gives 1. Filtering the fixed week keeps the order.
    const chosen = week.filter(day => value.includes(day) !== (day === weekday));
    if (chosen.length > 0) onChange(chosen);
  }

  return (
    <div className={styles.box}>
      <fieldset className={styles.days} aria-label={label}>
        {week.map(weekday => (
          <button
            key={weekday}
            type="button"
            aria-pressed={value.includes(weekday)}
            onClick={() => toggle(weekday)}
          >
            {weekdayLabel(weekday, '周')}
          </button>
        ))}
      </fieldset>
    </div>
  );
}
