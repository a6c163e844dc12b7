/*
 * Draws one month as a table of small days, either as a plain picture or as a grid of buttons. The
 * month's geometry gives the first day and the number of weeks, and each cell is counted on from
 * there. The calendar state answers what is today, selected or reachable by Tab, and takes the
 * presses; `look` decides which marks, tints and adjacent days appear. No state is held here, so a
 * change shows only when the parent renders again.
 */
import type { CSSProperties } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import { monthText } from '../../calendar_core/days/date_texts.ts';
import { weekdayHeaderLabels, weekNumberOfDays } from '../../calendar_core/days/weeks.ts';
import { Spoken } from '../../ui_common/cards/spoken.tsx';
import { usePalette } from '../../ui_common/look/app_theme_provider.tsx';
import { type Color, contrastOn, cssColor, layOver, withOpacity } from '../../ui_common/look/color.ts';
import { dayName } from '../day_name.ts';
import { calendarDays, firstOfMonthSince1900, monthGeometry } from '../month_geometry.ts';
import styles from './compact_month.module.css';
import type { CompactMonthCalendarState } from './compact_month_calendar.ts';

export interface CompactMonthLook {
  readonly showAdjacentDays?: boolean;
  readonly showWeekNumbers?: boolean;
  readonly weekdayStyle?: CSSProperties;
  readonly dayStyle?: CSSProperties;
  /** Whether days can be chosen. */
  readonly interactive?: boolean;
  /** Whether one day is always chosen. It looks as in larger months, where today is pale, and keys choose too. */
  readonly choosesDay?: boolean;
  /** Whether the weeks share the height of the parent, in place of having that of `cellSize`. */
  readonly fillsHeight?: boolean;
  /** Colours that stand for what is on a day, by its `epochDay`: as in larger months, but with one dot for each day. */
  readonly dots?: ReadonlyMap<number, readonly string[]>;
  /** How much there is on a day, by its `epochDay`: the more, the stronger its tint. */
  readonly heatCounts?: ReadonlyMap<number, number>;
  /**
   * Without it `heatCounts` gives no tint, though days with a count are still announced in a month
   * that is not interactive.
   */
  readonly heatColor?: Color;
}

interface CompactMonthProps {
  readonly calendar: CompactMonthCalendarState;
  /** The number of the month, counted since January 1900. */
  readonly index: number;
  readonly look: CompactMonthLook;
}

/**
 * Six weeks hold any month: 31 days that begin in the last column take 6 + 31 = 37 cells, more
 * than the 35 of five weeks.
 */
const rows = [0, 1, 2, 3, 4, 5];
const columns = [0, 1, 2, 3, 4, 5, 6];

export function CompactMonth({ calendar, index, look }: CompactMonthProps) {
  const { showAdjacentDays = false, showWeekNumbers = false, interactive = false } = look;
  const month = firstOfMonthSince1900(index);
  const { settings } = calendar;
  // `rowCount` is how many weeks the month itself touches, which may be fewer than the rows drawn.
  const { firstDay, rowCount } = monthGeometry(month, settings.weekStart);
  // Otherwise every month has as many rows, so that nothing below it moves.
  const shownRows = look.fillsHeight ? rows.slice(0, rowCount) : rows;
  return (
    <table
      role={interactive ? 'grid' : undefined}
      aria-label={monthText(month)}
      className={look.fillsHeight ? `${styles.table} ${styles.filling}` : styles.table}
      style={{ '--rows': shownRows.length } as CSSProperties}
    >
      <thead>
        <tr>
          {showWeekNumbers && <td className={styles.week} />}
          {weekdayHeaderLabels(settings.weekStart).map(label => (
            <th key={label} scope="col" aria-label={`星期${label}`} style={look.weekdayStyle}>
              {label}
            </th>
          ))}
        </tr>
      </thead>
      <tbody style={look.dayStyle}>
        {shownRows.map(row => {
          const first = firstDay.addDays(row * 7);
          // Rows past the month hold days only if adjacent ones are shown and the calendar has not
          // ended. With `rowCount` 5 and no adjacent days, the sixth row is empty and gets no week
          // number.
          const hasDays = row < rowCount || (showAdjacentDays && first.epochDay <= calendarDays.last);
          // A count of the user's own may begin within the week.
          const number = weekNumberOfDays(first, 7, settings);
          return (
            <tr key={row}>
              {showWeekNumbers && <WeekNumber value={hasDays ? number : ''} />}
              {columns.map(column => {
                const day = first.addDays(column);
                // Comparing the number of the month is enough, since six weeks cannot reach the
                // same month of another year.
                const isInMonth = day.month === month.month;
                // The end of the calendar is checked for adjacent days only; the month's own days
                // are shown regardless.
                const isShown = isInMonth || (showAdjacentDays && day.epochDay <= calendarDays.last);
                // The empty cell keeps the later days of the row under their weekdays.
                if (!isShown) return <td key={column} />;
                return <Day key={column} calendar={calendar} look={look} day={day} isInMonth={isInMonth} />;
              })}
            </tr>
          );
        })}
      </tbody>
    </table>
  );
}

function WeekNumber({ value }: { readonly value: string }) {
  // A plain cell holds the place of the column, so that no row header without a number is
  // announced.
  if (value === '') return <td className={styles.week} />;
  return (
    <th scope="row" aria-label={`第${value}周`} className={styles.week}>
      {value}
    </th>
  );
}

interface DayProps extends Pick<CompactMonthProps, 'calendar' | 'look'> {
  readonly day: DateTime;
  readonly isInMonth: boolean;
}

/** The number alone, with marks by colours and lines. */
function Day({ calendar, look, day, isInMonth }: DayProps) {
  // The background that the tint is mixed with to find a readable text colour.
  const { surface } = usePalette();
  const { interactive, choosesDay = false, dots, heatCounts, heatColor } = look;
  const info = calendar.labels.forDate(day);
  const isToday = day.isSameDay(calendar.today);
  const isSelected = calendar.isSelected(day);
  const isFirstOfLunarMonth = info.lunarDate?.day === 1;
  // `choosesDay` swaps one set of looks for another: a selected today is `today` and `selected`
  // without it, `paleToday` and `chosen` with it. `restDay` is for weekends without a badge, as 休
  // and 班 have looks of their own. The neighbours tell where a run of selected days begins and
  // ends: of 9 to 11, the 9th has only `beforeSelected`, the 10th both, the 11th only
  // `afterSelected`.
  const className = namesOf({
    adjacent: !isInMonth,
    today: isToday && !choosesDay,
    paleToday: isToday && choosesDay,
    chosen: isSelected && choosesDay,
    workday: info.badge === '班',
    onMark: info.badge === '班' && heatColor === undefined,
    dayOff: info.badge === '休',
    restDay: choosesDay && day.weekday > 5 && info.badge === '',
    selected: isSelected && !choosesDay,
    afterSelected: isSelected && calendar.isSelected(day.addDays(-1)),
    beforeSelected: isSelected && calendar.isSelected(day.addDays(1)),
    lunarMonth: isFirstOfLunarMonth,
    lunarYear: isFirstOfLunarMonth && info.lunarDate.month === 1,
  });
  // An adjacent day counts as 0, so its entries show only in the month it belongs to.
  const count = (isInMonth && heatCounts?.get(day.epochDay)) || 0;
  // Today and selected days keep their own colours instead of a tint. The check for `heatColor`
  // also lets TypeScript accept it as defined where `isTinted` is true.
  const isTinted = heatColor !== undefined && count > 0 && !isToday && !isSelected;
  // Unlike the counts, dots are looked up for adjacent days too. Of several colours only the first
  // is drawn.
  const colors = dots?.get(day.epochDay);
  const number = (
    <span className={styles.number} style={isTinted ? heatStyle(heatColor, count, surface) : undefined}>
      {day.day}
      {colors && <span className={styles.dot} style={{ '--dot': colors[0] } as CSSProperties} />}
    </span>
  );
  // Without buttons there is no `dayName` label, so a day with a count gets a spoken text that
  // says there are records, but not how many.
  if (!interactive) {
    return (
      <td className={className}>
        {count > 0 ? <Spoken as={`${day.day}日，有记录`}>{number}</Spoken> : number}
      </td>
    );
  }
  // A day can stand in two months at once, as 1 November does below October. The tab stop is
  // therefore given only in the day's own month, and Tab finds a single button for it.
  return (
    <td data-day={choosesDay ? day.epochDay : undefined} className={className}>
      <button
        type="button"
        tabIndex={isInMonth && calendar.tabStop.isSameDay(day) ? 0 : -1}
        aria-label={dayName(info)}
        aria-pressed={isSelected}
        aria-current={isToday ? 'date' : undefined}
        onClick={() => calendar.choose(day)}
      >
        {number}
      </button>
    </td>
  );
}

function namesOf(looks: Readonly<Record<string, boolean>>): string {
  // A look that does not apply, or has no class in the stylesheet, leaves no gap in the joined
  // names.
  const names = Object.entries(looks).map(([name, applies]) => applies && styles[name]);
  return names.filter(Boolean).join(' ');
}

function heatStyle(color: Color, count: number, background: Color): CSSProperties {
  // The tint grows by 0.2 for each entry and stops at 0.8: two give 0.4, and ten look the same as
  // four.
  const tint = withOpacity(color, Math.min(count * 0.2, 0.8));
  // Text is chosen against the mixed colour, since a weak tint looks nearer to the background than
  // to `color`.
  const text = contrastOn(layOver(tint, background));
  return { '--tint': cssColor(tint), color: cssColor(text) } as CSSProperties;
}
