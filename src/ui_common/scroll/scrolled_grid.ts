import { ViewState } from '../state/view_state.ts';
import type { Zoomed } from '../zoom/pinch.ts';
import type { DayStrip } from './day_strip.ts';
import type { GridRows } from './grid_rows.ts';

/** Days side by side, rows below one another, scrolled in all directions below a head and beside an axis that stay. */
export abstract class ScrolledGridState<Input> extends ViewState<Input> {
  abstract readonly strip: DayStrip;
  abstract readonly rows: GridRows;
  protected box = { width: 0, height: 0 };

  /** It takes what is left when all days are equally wide, down to the pixel. */
  get axisWidth(): number {
    return this.box.width - this.strip.dayCount * this.strip.columnWidth;
  }

  /** Of what stays above the rows. */
  abstract get headHeight(): number;

  protected abstract get leastAxisWidth(): number;

  layOut(box: { readonly width: number; readonly height: number }): void {
    // Hidden, it has no size.
    if (box.width <= 0) return;
    const { strip, rows } = this;
    this.box = box;
    this.update(() => {
      strip.layOut(Math.floor((box.width - this.leastAxisWidth) / strip.dayCount));
      rows.jumpTo(rows.top);
    });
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
