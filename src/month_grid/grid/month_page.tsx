/*
 * Draws one month as a table of day cells, with an overlay for the selection marker, the item bars
 * and the preview of what is done by hand. The page state builds the whole content from the props
 * and the services; the component only lays it out and sends clicks and keys back to the state or
 * on to the actions. One set of handlers on the table serves all cells: `dayAt` finds the day from
 * the element that was hit. On a page without a tab stop the bars may lag behind the cells, since
 * their items wait for idle time.
 */
import {
  type CSSProperties,
  type KeyboardEvent,
  type MouseEvent,
  type SyntheticEvent,
  useContext,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { DateTime } from '../../base/time/date_time.ts';
import { monthText } from '../../calendar_core/days/date_texts.ts';
import type { PlacedEntry } from '../../events/range/placed_item.ts';
import { isOnlyPress } from '../../ui_common/drag/is_only_press.ts';
import { whenIdle } from '../../ui_common/scroll/when_idle.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { MonthBars } from '../bars/month_bars.tsx';
import { MonthDayCell } from '../cell/month_day_cell.tsx';
import { SelectionMarker } from '../cell/selection_marker.tsx';
import type { MonthLayout } from './month_layout.ts';
import styles from './month_page.module.css';
import { type MonthPageProps, MonthPageState } from './month_page.ts';

/**
 * The lines between days come on top of those between weeks, so `days` carries both classes.
 */
const lineNames = { none: '', weeks: styles.weekLines, days: `${styles.weekLines} ${styles.dayLines}` };

/** One month with its days and what is on them. */
export function MonthPage(props: MonthPageProps) {
  const services = useContext(ServicesContext);
  const state = useViewState(MonthPageState, { ...props, services });
  const { month, width, height, selection, actions, hands, hasTabStop = true } = props;
  const { layout, weeks, barGrid, marker, byHand, isCurrentMonth } = state.content;
  const items = useItemsInTurn(state.content.items, hasTabStop);
  const { isCompact, rowHeight, headHeight } = layout;
  const { firstRows } = state;
  const grid = useRef<HTMLTableElement>(null);
  // A ref rather than state, as noting where the pointer went down must not draw the page again.
  const pressedAt = useRef({ x: 0, y: 0 });

  // Widens the items from the part first in sight to the whole page. The state ignores the call if
  // there was no such part, or while only some days have been read; in that case a later change of
  // the items brings the rest.
  useEffect(() => whenIdle(() => state.addOtherItems()), [state]);

  // Runs before the browser paints, so the focus never visibly trails the marker. When the grid is
  // inert the request stays set, and another page with the same selection can still answer it.
  useLayoutEffect(() => {
    // The same day may also stand where the keyboard cannot go.
    if (!marker || !selection?.isFocusDue || grid.current?.closest('[inert]')) return;
    // Cleared before focusing, so one request moves the focus once and later changes of the marker
    // leave it alone.
    selection.isFocusDue = false;
    grid.current?.querySelector<HTMLElement>('[aria-selected="true"]')?.focus({ preventScroll: true });
  }, [marker, selection]);

  function click(event: MouseEvent): void {
    const { x, y } = pressedAt.current;
    const pressed = dayAt(event);
    // Compares where the pointer went down with where the click came: from (100, 40) to (103, 40)
    // the way is 3 and 0. A longer way counts as a drag and chooses no day.
    if (pressed && isOnlyPress(event.clientX - x, event.clientY - y)) state.press(pressed.day, pressed.cell);
  }

  function doubleClick(event: MouseEvent): void {
    const pressed = dayAt(event);
    // The browser sends both clicks before the double click, so the day has normally been chosen
    // by then.
    if (pressed) actions?.onDayDoublePressed?.(pressed.day, pressed.cell);
  }

  function openMenu(event: MouseEvent): void {
    // Comes before the day is looked up, so the browser's own menu stays away on week numbers and
    // empty places too.
    event.preventDefault();
    const pressed = dayAt(event);
    if (pressed) actions?.onDayMenu?.(pressed.day, { left: event.clientX, top: event.clientY });
  }

  function pressKey(event: KeyboardEvent): void {
    const focused = dayAt(event);
    // Keys that the state turns down keep their usual effect in the browser. Keys pressed in a
    // button inside a cell never get to the state, as `dayAt` gives null there.
    if (focused && state.pressKey(event, focused.day, focused.cell)) event.preventDefault();
  }

  return (
    <div
      className={props.options?.weekCount === undefined ? styles.page : `${styles.page} ${styles.ofList}`}
      style={{ width, height, ...sizesOf(layout) }}
    >
      {layout.titleLeft !== null && (
        <h2
          className={isCurrentMonth ? `${styles.title} ${styles.current}` : styles.title}
          style={{ left: layout.titleLeft, width: isCompact ? layout.cellWidth : undefined }}
        >
          {month.month}月
        </h2>
      )}
      <table
        ref={grid}
        role={selection && 'grid'}
        aria-label={monthText(month)}
        data-first-cell={weeks[0]?.firstCell}
        className={`${styles.days} ${lineNames[layout.lines]}`}
        onPointerDown={event => {
          pressedAt.current = { x: event.clientX, y: event.clientY };
        }}
        onClick={click}
        onDoubleClick={doubleClick}
        onContextMenu={openMenu}
        onKeyDown={pressKey}
      >
        <tbody>
          {weeks.map(({ firstCell, number, emptyCells, cells }) => (
            <tr key={firstCell}>
              {number && (
                <th scope="row" aria-label={`第${number}周`} className={styles.weekNumber}>
                  {number}
                </th>
              )}
              <EmptyCells count={emptyCells} />
              {cells.map(cell => (
                <MonthDayCell
                  key={cell.info.date.epochDay}
                  cell={cell}
                  isCompact={isCompact}
                  isInPicker={props.options?.isPicker}
                />
              ))}
              <EmptyCells count={7 - emptyCells - cells.length} />
            </tr>
          ))}
        </tbody>
      </table>
      <div className={styles.overlay}>
        {marker && <SelectionMarker {...marker} isCompact={isCompact} />}
        {barGrid && (
          <MonthBars
            {...{ items, rowHeight, firstRows, actions, hands }}
            grid={barGrid}
            cellHeaderHeight={headHeight}
            firstEntry={byHand.firstBar}
          />
        )}
        {byHand.over && (
          <MonthBars {...byHand.over} rowHeight={rowHeight} cellHeaderHeight={byHand.over.top} />
        )}
      </div>
    </div>
  );
}

/** The items that are drawn. Months that nobody sees are drawn one at a time: the one in sight waits for no other. */
function useItemsInTurn(items: readonly PlacedEntry[], isSeen: boolean): readonly PlacedEntry[] {
  const [drawn, draw] = useState(items);
  // Setting state while rendering makes React render again at once; the comparison ends that after
  // one round. It also keeps `drawn` current, so a page that goes out of sight does not fall back
  // to older items.
  if (isSeen && drawn !== items) draw(items);
  // What `whenIdle` returns serves as the cleanup, which React runs when newer items arrive or the
  // page goes away.
  useEffect(() => (drawn === items ? undefined : whenIdle(() => draw(items))), [drawn, items]);
  return isSeen ? items : drawn;
}

/** The empty place in a week where the month begins or ends. */
function EmptyCells({ count }: { readonly count: number }) {
  // Nothing is drawn for a count of 0, as a grid span of 0 is not valid. A week with 2 empty
  // places before 5 days gets 7 - 2 - 5 = 0 after them.
  return count > 0 && <td colSpan={count} style={{ gridColumn: `span ${count}` }} />;
}

function dayAt({ target }: SyntheticEvent): { readonly day: DateTime; readonly cell: HTMLElement } | null {
  // What can be pressed inside a day does something of its own.
  if (!(target instanceof Element) || target.closest('button')) return null;
  const cell = target.closest<HTMLElement>('[data-day]');
  // The attribute has to hold the day's `epochDay`. Week numbers and empty places lie in no such
  // cell and give null.
  return cell && { day: DateTime.ofEpochDay(Number(cell.dataset.day)), cell };
}

/** Sets the lengths that the style sheet of the days needs. */
export function sizesOf(layout: MonthLayout): CSSProperties {
  // Font sizes are divided by 16 to become rem, so 20 gives 1.25rem and follows the root font
  // size; the other lengths stay in pixels.
  const sizes = {
    '--strip': `${layout.stripHeight}px`,
    '--gutter': `${layout.gutterWidth}px`,
    '--cell-width': `${layout.cellWidth}px`,
    '--day-head': `${layout.headHeight}px`,
    '--day-box': `${layout.markerSize}px`,
    '--day-shape': layout.markerRadius,
    '--below-texts': layout.hasDots ? '5px' : '0px',
    '--ticket-fit': layout.ticketFit,
    '--day-size': `${layout.dayFontSize / 16}rem`,
    '--lunar-size': `${layout.lunarFontSize / 16}rem`,
    '--day-weight': layout.dayWeight,
    '--today-weight': layout.todayWeight,
  };
  // The cast is needed because React's type does not know custom properties.
  return sizes as CSSProperties;
}
