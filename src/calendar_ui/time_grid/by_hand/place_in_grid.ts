import type { Anchor, Point } from '../../../ui_common/menus/menu_place.ts';
import type { TimeGridState } from '../time_grid.ts';

/** The element that scrolls the hours and days. */
interface ScrolledGrid extends Anchor {
  readonly scrollLeft: number;
  readonly scrollTop: number;
}

/** Where a point lies in a grid of hours. */
export interface PlaceInGrid {
  /** The nearest day, as `epochDay`. */
  readonly day: number;
  /** Minutes since the midnight of the day. Above the hours they are below 0, below them more than a day has. */
  readonly minute: number;
  /** Whether the point is over the days' names, over what lasts all day, or over the hours. */
  readonly area: 'days' | 'allDay' | 'hours';
}

/**
 * The day and time at a point. It reads where the element stands now: while things are dragged at an edge, the state
 * hears of scrolling a little later.
 */
export function placeInGrid(grid: ScrolledGrid, state: TimeGridState, { left, top }: Point): PlaceInGrid {
  const box = grid.getBoundingClientRect();
  const { strip, axisWidth, daysHeight, headHeight, hourHeight } = state;
  const x = Math.min(Math.max(left - box.left - axisWidth, 0), strip.dayCount * strip.columnWidth - 1);
  const y = top - box.top;
  return {
    day: state.dayAt(grid.scrollLeft + axisWidth + x),
    minute: ((grid.scrollTop + y - headHeight) / hourHeight) * 60,
    area: y < daysHeight ? 'days' : y < headHeight ? 'allDay' : 'hours',
  };
}

/**
 * The day at which a bar above the hours would begin or end if its end was let go at the point. Ends lie between two
 * days.
 */
export function edgeDayInGrid(
  grid: ScrolledGrid,
  state: TimeGridState,
  point: Point,
  edge: 'start' | 'end',
): number {
  const { day } = placeInGrid(grid, state, point);
  const { left, width } = state.columnOf(day);
  const isInSecondHalf = point.left - grid.getBoundingClientRect().left + grid.scrollLeft > left + width / 2;
  const border = isInSecondHalf ? day + 1 : day;
  return edge === 'start' ? border : border - 1;
}

/**
 * The place of some hours of a day, for what opens there. It stays where they are now. Undefined in a single day, which
 * has no room beside it.
 */
export function hoursAnchor(
  grid: ScrolledGrid,
  state: TimeGridState,
  hours: { readonly day: number; readonly from: number; readonly to: number },
): Anchor | undefined {
  const { strip, headHeight, hourHeight } = state;
  if (strip.dayCount === 1) return undefined;
  const box = grid.getBoundingClientRect();
  const column = state.columnOf(hours.day);
  const left = box.left + column.left - grid.scrollLeft;
  const topOf = (minute: number) => {
    const top = box.top + headHeight + (minute / 60) * hourHeight - grid.scrollTop;
    return Math.min(Math.max(top, box.top + headHeight), box.bottom);
  };
  const place = { left, top: topOf(hours.from), right: left + column.width, bottom: topOf(hours.to) };
  return { getBoundingClientRect: () => place };
}
