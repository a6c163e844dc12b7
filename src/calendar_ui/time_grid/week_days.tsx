/*
 * Draws a row of days as a table with weekday names above the day cells, and marks the chosen day
 * or a run of days from it on. `WeekDaysState` supplies the cells and `weekDaysLayout` the sizes,
 * while the chosen day comes from the shared `DaySelection`. Clicks and keys are handled once on
 * the table, where `dayAt` finds the day from the element that was hit. Arrow-like moves go back
 * through the selection, whose `isFocusDue` flag then makes the layout effect focus the new cell.
 */
import { type KeyboardEvent, type MouseEvent, useContext, useLayoutEffect, useRef } from 'react';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { MonthDayCell } from '../../month_grid/cell/month_day_cell.tsx';
import { SelectionMarker } from '../../month_grid/cell/selection_marker.tsx';
import { dayAfterKey } from '../../month_grid/day_keys.ts';
import type { DaySelection } from '../../month_grid/grid/day_selection.ts';
import monthStyles from '../../month_grid/grid/month_page.module.css';
import { sizesOf } from '../../month_grid/grid/month_page.tsx';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import styles from './week_days.module.css';
import { type WeekDaysInput, WeekDaysState } from './week_days.ts';
import { weekDaysLayout } from './week_days_layout.ts';

interface WeekDaysProps {
  /** The first day as `epochDay`. */
  readonly first: number;
  readonly count?: number;
  /** Width of a day in pixels. */
  readonly columnWidth: number;
  readonly selection: DaySelection;
  /** The day at which the keyboard comes in, if not the chosen one. */
  readonly tabStop?: number | undefined;
  /** How many days stand out, from the chosen one on. */
  readonly markedCount: number;
  /** Whether the days that do not stand out are in sight, too. */
  readonly isAllInSight?: boolean;
  /**
   * Also answers Enter and Space where `onDayEntered` is not given.
   */
  readonly onDayPressed?: ((day: DateTime, cell: Anchor) => void) | undefined;
  /** Called for the Enter key, where that does more than a press. */
  readonly onDayEntered?: ((day: DateTime, cell: Anchor) => void) | undefined;
  /** The items of the days. */
  readonly entries?: readonly ViewEntry[];
}

/** The days of a week, named as in a month. */
export function WeekDays({
  first,
  count = 7,
  columnWidth,
  selection,
  tabStop,
  markedCount,
  isAllInSight = false,
  onDayPressed,
  onDayEntered = onDayPressed,
  entries,
}: WeekDaysProps) {
  const services = useContext(ServicesContext);
  // Kept as a number, so the comparisons and effect dependencies below go by value and not by the
  // identity of a `DateTime`.
  const chosen = useNotifier(selection, () => selection.day?.epochDay);
  const state = useViewState<WeekDaysInput, WeekDaysState>(WeekDaysState, {
    services,
    first,
    count,
    chosen,
    tabStop,
    markedCount,
    isAllInSight,
    entries,
  });
  const table = useRef<HTMLTableElement>(null);
  const { days, dayWidth, height } = weekDaysLayout(columnWidth, services);
  // Columns of the marked days, counted from `first`: with `first` 100, `chosen` 102 and three
  // marked days they are 2 to 4. They may lie outside the row. Without a chosen day both are NaN,
  // which fails every comparison below and finds no cell.
  const marked = {
    first: (chosen ?? Number.NaN) - first,
    last: (chosen ?? Number.NaN) - first + markedCount - 1,
  };
  // A single day gets the `SelectionMarker`, several get the pill. An index outside the row gives
  // undefined, and then no marker is drawn.
  const markedCell = markedCount === 1 ? state.cells[marked.first] : undefined;
  // The height less that of the day cells leaves the line of weekday names, 20 pixels at text
  // scale 1, so the marker starts at 22.
  const markerTop = height - days.headHeight + 2;

  // Moves the focus after the cells are in the DOM, as the chosen cell may only just have been
  // rendered.
  useLayoutEffect(() => {
    // Several weeks can share one selection, so only the row that holds the chosen day may use up
    // the flag. Another row would clear it without having a cell to focus.
    const isHere = chosen !== undefined && chosen >= first && chosen < first + count;
    if (!selection.isFocusDue || !isHere) return;
    // Cleared first, so that a later run of this effect does not pull the focus back here.
    selection.isFocusDue = false;
    table.current?.querySelector<HTMLElement>(`[data-day="${chosen}"]`)?.focus({ preventScroll: true });
  }, [selection, chosen, first, count]);

  function press(event: MouseEvent): void {
    const pressed = dayAt(event.target);
    if (pressed) onDayPressed?.(pressed.day, pressed.cell);
  }

  // A key that moves to another day is tried first, then Enter and Space open the focused one.
  function pressKey(event: KeyboardEvent): void {
    const focused = dayAt(event.target);
    if (!focused) return;
    // The start of the week is read at the time of the key press, so a changed setting counts at
    // once.
    const next = dayAfterKey(focused.day, event, services.get(appSettingsKey).weekStart);
    if (next) selection.moveFocusTo(next);
    else if (event.key === 'Enter' || event.key === ' ') onDayEntered?.(focused.day, focused.cell);
    else return;
    // Reached only for keys that were used here; Space, for one, would otherwise scroll the page.
    // Other keys have returned above and keep their effect in the browser.
    event.preventDefault();
  }

  // The pill is drawn as soon as part of it falls into this row. If the chosen day lies two days
  // before `first` and three are marked, the columns are -2 to 0: the pill starts left of the row
  // and reaches over its first day.
  return (
    <div
      className={`${monthStyles.page} ${styles.week}`}
      style={{ ...sizesOf({ ...days, cellWidth: dayWidth }), width: count * columnWidth, height }}
    >
      {markedCount > 1 && marked.last >= 0 && marked.first < count && (
        <div
          className={styles.pill}
          style={{
            left: marked.first * columnWidth,
            width: markedCount * columnWidth,
            top: markerTop,
            height: days.markerSize,
          }}
        />
      )}
      <table
        ref={table}
        role={selection && 'grid'}
        aria-label="一周"
        className={isAllInSight ? styles.days : `${styles.days} ${styles.marking}`}
        onClick={press}
        onKeyDown={pressKey}
      >
        <thead>
          <tr>
            {state.cells.map(({ info: { date }, isDimmed }) => (
              <th key={date.epochDay} scope="col" className={isDimmed ? styles.dimmed : undefined}>
                {weekdayLabel(date.weekday, '周')}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          <tr style={{ height: days.headHeight }}>
            {state.cells.map(cell => (
              <MonthDayCell key={cell.info.date.epochDay} cell={cell} isCompact isInStrip />
            ))}
          </tr>
        </tbody>
      </table>
      {markedCell && (
        <SelectionMarker
          cell={markedCell}
          isCompact
          left={(marked.first + 0.5) * columnWidth - days.markerSize / 2}
          top={markerTop}
          glides
          swingX={0}
          swingY={0}
        />
      )}
    </div>
  );
}

/**
 * Finds the day and its cell for the target of an event, or null where the target belongs to no
 * day.
 */
function dayAt(target: EventTarget): { readonly day: DateTime; readonly cell: HTMLElement } | null {
  // A button inside a day does something of its own.
  if (!(target instanceof Element) || target.closest('button')) return null;
  // The cell carries its `epochDay` as text in `data-day`. The weekday names have no such
  // attribute, so a click on them finds no day in this table.
  const cell = target.closest<HTMLElement>('[data-day]');
  return cell && { day: DateTime.ofEpochDay(Number(cell.dataset.day)), cell };
}
