import { type ColumnPlace, type SplitListRow, splitListRow } from '../layout/split_list_row.ts';
import type { SplitAroundHinge } from '../split/around_hinge.ts';
import { ViewState } from '../state/view_state.ts';
import type { Zoomed } from '../zoom/pinch.ts';
import type { DayStrip } from './day_strip.ts';
import type { GridRows } from './grid_rows.ts';

export interface GridBox {
  readonly width: number;
  readonly height: number;
  /** What floats over its end. */
  readonly coveredHeight?: number;
  readonly hinge?: SplitAroundHinge | null;
}

/** Days side by side, rows below one another, scrolled in all directions below a head and beside an axis that stay. */
export abstract class ScrolledGridState<Input> extends ViewState<Input> {
  abstract readonly strip: DayStrip;
  abstract readonly rows: GridRows;
  box: GridBox = { width: 0, height: 0 };
  /** The days of a week, where they lie on both sides of a fold; else all days are equally wide. */
  protected split: SplitListRow | null = null;

  /** It takes what is left when all days are equally wide, down to the pixel. */
  get axisWidth(): number {
    return this.box.width - this.strip.dayCount * this.strip.columnWidth;
  }

  /** Of what stays above the rows. */
  abstract get headHeight(): number;

  protected abstract get leastAxisWidth(): number;

  /** Any first day of a week, where whole weeks are shown. Only these can lie on both sides of a fold. */
  protected abstract get firstOfWeek(): number | null;

  layOut(box: GridBox): void {
    // Hidden, it has no size.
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

  /** Of a day in what scrolls. */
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

  /** In pixels, from the first day and the first row of what scrolls. */
  scrolled(left: number, top: number): void {
    const { strip, rows } = this;
    rows.scrolled(top);
    const isGliding = strip.glideTarget !== null;
    if (strip.scrolled(left) && !isGliding) this.movedByHand();
  }

  /** The user scrolls sideways. */
  protected abstract movedByHand(): void;

  /** The grid stands still, and no finger holds it. */
  abstract rested(): void;

  /** What two fingers make higher that lie so many pixels below the upper edge. */
  abstract readonly zoomedAt: (y: number) => Zoomed;

  /** The row under the fingers stays there. */
  protected zoomRows(height: number, y: number): void {
    const fromRows = Math.min(Math.max(y - this.headHeight, 0), this.box.height);
    this.strip.keepOnlySight();
    this.rows.zoomTo(height, fromRows);
  }
}
