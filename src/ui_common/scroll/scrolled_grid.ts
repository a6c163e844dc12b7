import { type ColumnPlace, type SplitListRow, splitListRow } from '../layout/split_list_row.ts';
import type { SplitAroundHinge } from '../split/around_hinge.ts';
import { ViewState } from '../state/view_state.ts';
import type { Zoomed } from '../zoom/pinch.ts';
import type { DayStrip } from './day_strip.ts';
import type { GridRows } from './grid_rows.ts';

export interface GridBox {
  readonly width: number;
  readonly height: number;
  /** The height of what floats over the end of the grid. */
  readonly coveredHeight?: number;
  readonly hinge?: SplitAroundHinge | null;
}

/** Days side by side, rows below one another, scrolled in all directions below a head and beside an axis that stay. */
export abstract class ScrolledGridState<Input> extends ViewState<Input> {
  abstract readonly strip: DayStrip;
  abstract readonly rows: GridRows;
  box: GridBox = { width: 0, height: 0 };
  /** Where the days of a week stand on both sides of a fold. Null: all days are equally wide. */
  protected split: SplitListRow | null = null;

  /** The width of the axis. It takes what equally wide days leave, down to the pixel. */
  get axisWidth(): number {
    return this.box.width - this.strip.dayCount * this.strip.columnWidth;
  }

  /** The height of what stays above the rows. */
  abstract get headHeight(): number;

  protected abstract get leastAxisWidth(): number;

  /** Any first day of a week, where whole weeks are shown. Only these can lie on both sides of a fold. */
  protected abstract get firstOfWeek(): number | null;

  layOut(box: GridBox): void {
    // A hidden grid has no size.
    if (box.width <= 0) return;
    const { strip, rows } = this;
    const { dayCount: count } = strip;
    const days = Math.floor(box.width - this.leastAxisWidth);
    const row = { count, leadingInset: box.width - days, width: box.width };
    this.box = box;
    this.update(() => {
      this.split = box.hinge && this.firstOfWeek !== null ? splitListRow(row, box.hinge) : null;
      strip.layOut(this.split ? days / count : Math.floor(days / count));
      rows.jumpTo(rows.top);
    });
  }

  get isSplit(): boolean {
    return this.split !== null;
  }

  /** Where a day stands in what scrolls. */
  columnOf(day: number): ColumnPlace {
    const { columnWidth: width, firstDay, dayCount } = this.strip;
    const left = this.axisWidth + (day - firstDay) * width;
    if (!this.split) return { left, width };
    const fromFirst = (day - (this.firstOfWeek ?? 0)) % dayCount;
    const column = fromFirst < 0 ? fromFirst + dayCount : fromFirst;
    const own = this.split.columns[column] ?? { left: 0, width };
    return { left: left - column * width + own.left, width: own.width };
  }

  /** The day that lies so many pixels from the left edge of what scrolls. */
  dayAt(left: number): number {
    const { firstDay, columnWidth } = this.strip;
    const day = firstDay + Math.floor((left - this.axisWidth) / columnWidth);
    // Beside a fold a column lies a little off its place.
    return [day + 1, day].find(near => this.columnOf(near).left <= left) ?? day - 1;
  }

  /** Called when the browser has scrolled. Pixels from the first day and the first row of what scrolls. */
  scrolled(left: number, top: number): void {
    const { strip, rows } = this;
    rows.scrolled(top);
    const isGliding = strip.glideTarget !== null;
    if (strip.scrolled(left) && !isGliding) this.movedByHand();
  }

  /** Called when the user scrolls sideways. */
  protected abstract movedByHand(): void;

  /** Called when the grid stands still, and no finger holds it. */
  abstract rested(): void;

  /** Says what two fingers make higher that lie `y` pixels below the upper edge. */
  abstract readonly zoomedAt: (y: number) => Zoomed;

  /** Changes the height of the rows. The row under the fingers stays there. */
  protected zoomRows(height: number, y: number): void {
    const fromRows = Math.min(Math.max(y - this.headHeight, 0), this.box.height);
    this.strip.keepOnlySight();
    this.rows.zoomTo(height, fromRows);
  }
}
