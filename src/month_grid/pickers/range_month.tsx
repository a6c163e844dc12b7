import type { DateTime } from '../../base/time/date_time.ts';
import { monthText } from '../../calendar_core/days/date_texts.ts';
import { dayLabelsKey } from '../../calendar_core/festivals/day_labels.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import { dayName } from '../day_name.ts';
import { firstOfMonthSince1900, monthGeometry } from '../month_geometry.ts';
import type { DateRangePickerState } from './date_range_picker.ts';
import styles from './range_month.module.css';

interface RangeMonthProps {
  readonly picker: DateRangePickerState;
  /** The number of the month, counted since January 1900. */
  readonly index: number;
  readonly weekStart: number;
}

/** Every month has as many rows, so that nothing below it moves. */
const rows = [0, 1, 2, 3, 4, 5];
const columns = [0, 1, 2, 3, 4, 5, 6];

/** A month of the picker. The days of the range are one band with round ends. */
export function RangeMonth({ picker, index, weekStart }: RangeMonthProps) {
  const month = firstOfMonthSince1900(index);
  const { firstDay } = monthGeometry(month, weekStart);
  return (
    // biome-ignore lint/a11y/noNoninteractiveElementToInteractiveRole: arrow keys lead from day to day.
    <table role="grid" aria-label={monthText(month)} className={styles.month}>
      <tbody>
        {rows.map(row => (
          <tr key={row}>
            {columns.map(column => {
              const day = firstDay.addDays(row * 7 + column);
              return day.month === month.month ? (
                <Day key={column} picker={picker} day={day} />
              ) : (
                <td key={column} />
              );
            })}
          </tr>
        ))}
      </tbody>
    </table>
  );
}

function Day({ picker, day }: { readonly picker: DateRangePickerState; readonly day: DateTime }) {
  const info = useService(dayLabelsKey).forDate(day);
  const { from, to } = picker;
  const isStart = day.isSameDay(from);
  const isEnd = day.isSameDay(to ?? from);
  const marks = [picker.isIn(day) && styles.inRange, isStart && styles.start, isEnd && styles.end];
  return (
    <td className={marks.filter(Boolean).join(' ')}>
      <button
        type="button"
        tabIndex={picker.tabStop.isSameDay(day) ? 0 : -1}
        aria-label={dayName(info)}
        aria-pressed={picker.isIn(day)}
        aria-current={day.isSameDay(picker.today) ? 'date' : undefined}
        // With `disabled`, the arrow keys could not pass over the day.
        aria-disabled={!picker.isEnabled(day)}
        onClick={() => picker.choose(day)}
      >
        {day.day}
        <small>{info.label}</small>
      </button>
    </td>
  );
}
