import { DateTime } from '../../base/time/date_time.ts';
import type { DaySpan } from '../../storage/day_changes.ts';
import type { Point } from '../../ui_common/menus/menu_place.ts';

/** Where a point lies among the days of a list of months. */
interface PlaceInMonths {
  readonly page: HTMLTableElement;
  /** The day of the first place in the row, by its `epochDay`. */
  readonly firstInRow: number;
  /** How far to the right the point lies, from 0 to 7 columns. */
  readonly column: number;
  /** How far the point lies below the upper edge of the row, in pixels. */
  readonly top: number;
}

/**
 * The place that is nearest to a point, which may also lie beside the days, above them and beyond the edges of the
 * list. Months lie in a column or a row.
 */
export function placeInMonths(list: HTMLElement, { left, top }: Point): PlaceInMonths | null {
  const sight = list.getBoundingClientRect();
  const x = Math.min(left, sight.right - 1);
  const y = Math.min(Math.max(top, sight.top), sight.bottom - 1);
  const pages = [...list.querySelectorAll('table')].map(page => ({
    page,
    box: page.getBoundingClientRect(),
  }));
  // The name of a month stands above its days.
  const found = pages.find(({ box }) => box.bottom > y && box.right > x) ?? pages.at(-1);
  if (!found || found.box.height === 0) return null;
  const { page, box } = found;
  const rowHeight = box.height / page.rows.length;
  const row = Math.min(Math.max(Math.floor((y - box.top) / rowHeight), 0), page.rows.length - 1);
  return {
    page,
    firstInRow: Number(page.dataset.firstCell) + 7 * row,
    column: Math.min(Math.max((7 * (left - box.left)) / box.width, 0), 7),
    top: top - box.top - row * rowHeight,
  };
}

/** The day whose place a point is nearest to, also where a month leaves that empty. */
export function dateAtPosition(list: HTMLElement, point: Point): DateTime | null {
  const place = placeInMonths(list, point);
  return place && DateTime.ofEpochDay(place.firstInRow + Math.min(Math.floor(place.column), 6));
}

/** The day that a month shows under a point. */
export function cellAt(list: HTMLElement, point: Point): HTMLElement | null {
  const place = placeInMonths(list, point);
  const day = place && place.firstInRow + Math.min(Math.floor(place.column), 6);
  return place?.page.querySelector<HTMLElement>(`[data-day="${day}"]`) ?? null;
}

/** The day at which a bar would begin or end there, by its `epochDay`: its ends lie between two days. */
export function edgeDayAt(list: HTMLElement, point: Point, edge: 'start' | 'end'): number | null {
  const place = placeInMonths(list, point);
  if (!place) return null;
  const border = place.firstInRow + Math.round(place.column);
  return edge === 'start' ? border : border - 1;
}

export function cellsOf(list: HTMLElement | null, { first, last }: DaySpan): readonly HTMLElement[] {
  const cells = list?.querySelectorAll<HTMLElement>('[data-day]') ?? [];
  return [...cells].filter(({ dataset }) => Number(dataset.day) >= first && Number(dataset.day) <= last);
}
