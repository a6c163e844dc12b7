import { memo } from 'react';
import { dayName } from '../day_name.ts';
import { isRestDay } from '../rest_day.ts';
import type { DayCell } from './day_cell.ts';
import { DayFace } from './day_face.tsx';
import { DayWeatherIcon } from './day_weather_icon.tsx';
import styles from './month_day_cell.module.css';
import { ShiftBadge } from './shift_badge.tsx';

interface MonthDayCellProps {
  readonly cell: DayCell;
  /** Whether the cell is too narrow for the label beside the number. */
  readonly isCompact: boolean;
  /** Whether the month stands in a dialog that asks for a day. */
  readonly isInPicker?: boolean | undefined;
  /** Above the days in sight, beside which the others are as easily read. */
  readonly isInStrip?: boolean | undefined;
}

/** One day of a month. Draws again only when something about this very day has changed. */
export const MonthDayCell = memo(function MonthDayCell(props: MonthDayCellProps) {
  const { cell, isCompact, isInPicker, isInStrip = false } = props;
  const { info, isSelected, isTabStop, marks, monthChip, style } = cell;
  const workMark = style?.mark ?? info.badge;
  const names = classNames(cell, isCompact);
  return (
    // biome-ignore lint/a11y/useAriaPropsSupportedByRole: in a grid this is one of its cells.
    <td
      data-day={info.date.epochDay}
      tabIndex={isSelected === undefined ? undefined : isTabStop ? 0 : -1}
      aria-label={dayName(info, cell.itemCount)}
      aria-selected={isSelected}
      aria-current={cell.isToday ? 'date' : undefined}
      className={cell.isDimmed && !isInStrip ? `${names} ${styles.dimmed}` : names}
      style={style?.fill ? { backgroundColor: style.fill, borderRadius: style.radius } : undefined}
    >
      <DayFace cell={cell} />
      {workMark && (
        <span
          className={
            workMark === '休' || workMark === '班' ? `${styles.mark} ${markNames[workMark]}` : styles.mark
          }
          style={style && { background: style.markFill, color: style.markColor }}
        >
          {workMark}
        </span>
      )}
      {(marks.shift || marks.weather) && (
        <span className={styles.aside}>
          {marks.shift && <ShiftBadge shift={marks.shift} isWide={!isCompact} />}
          {marks.weather && !marks.shift && <DayWeatherIcon weather={marks.weather} isPassive={isInPicker} />}
        </span>
      )}
      {monthChip && <span className={styles.monthChip}>{monthChip}</span>}
    </td>
  );
});

const markNames = { 休: styles.off, 班: styles.work };

function classNames({ info, isToday, marks, style }: DayCell, isCompact: boolean): string {
  let names = `${styles.cell} ${isCompact ? styles.compact : styles.wide}`;
  if (isRestDay(info)) names += ` ${styles.restDay}`;
  if (isToday) names += ` ${styles.today}`;
  if (marks.shift || marks.weather || marks.ticketSale) names += ` ${styles.crowded}`;
  if (marks.ticketSale) names += ` ${styles.withTicket}`;
  if (style?.fill) names += ` ${styles.filled}`;
  return names;
}
