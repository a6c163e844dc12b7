import { ChangeNotifier } from '../../base/change/change_notifier.ts';
import type { MonthListLayout } from './month_list_layout.ts';

/** From the first to the last of some months, both included. */
export interface MonthRange {
  readonly first: number;
  readonly last: number;
}

/** The room that a list has on the page. */
export interface MonthListBox {
  readonly width: number;
  readonly height: number;
  /** The list goes on below, under what floats over the page. */
  readonly coveredHeight: number;
}

/** What stands behind a `MonthList`, which calls it. */
export interface MonthListState {
  readonly scroller: MonthScroller;
  layOut(box: MonthListBox): void;
  /** The list has moved, whoever moved it. */
  scrolled(offset: number): void;
  /** The list stands still, and no finger holds it. */
  rested(): void;
}

/**
 * Where an endless list of months stands. Places are told in rows of the layout: so the same days stay in sight when
 * they become higher or lower, also while the list is hidden.
 */
export class MonthScroller extends ChangeNotifier {
  box: MonthListBox = { width: 0, height: 0, coveredHeight: 0 };
  /** 0 until the list has been laid out. */
  rowHeight = 0;
  /** What is seen now and on the way to where the list is going. The same object until that changes. */
  inSight: MonthRange = { first: 0, last: -1 };
  /** Where the list is going by itself. */
  glideTarget: number | null = null;
  /** Rises when the list has to be at its place at once. */
  jumpCount = 0;

  constructor(
    readonly layout: MonthListLayout,
    /** Of the upper edge. */
    public place: number,
    readonly glideMilliseconds = 300,
  ) {
    super();
  }

  /** The place in pixels. */
  get offset(): number {
    return this.place * this.rowHeight;
  }

  /** Where the list stands, or soon will. */
  get destination(): number {
    return this.glideTarget ?? this.place;
  }

  get rowsInView(): number {
    return this.rowHeight > 0 ? this.box.height / this.rowHeight : 0;
  }

  layOut(box: MonthListBox, rowHeight: number, place = this.destination): void {
    this.box = box;
    this.rowHeight = rowHeight;
    this.jumpTo(place);
  }

  jumpTo(place: number): void {
    this.glideTarget = null;
    this.jumpCount += 1;
    this.moveTo(place);
  }

  /** Over a long way the months would only rush past: that is a jump. */
  glideTo(place: number): void {
    const target = this.limit(place);
    if (Math.abs(target - this.place) > 2 * this.rowsInView) {
      this.jumpTo(target);
    } else {
      this.glideTarget = target;
      this.moveTo(this.place);
    }
  }

  /** The list has arrived. */
  endGlide(): void {
    if (this.glideTarget !== null) this.stopAt(this.glideTarget);
  }

  /** The user takes hold of the list while it glides. */
  interruptGlide(): void {
    if (this.glideTarget !== null) this.stopAt(this.place);
  }

  /** True when it was not only the answer to a jump. */
  scrolled(offset: number): boolean {
    const hasMoved = Math.abs(offset - this.offset) > 0.5;
    if (hasMoved && this.rowHeight > 0) this.moveTo(offset / this.rowHeight);
    return hasMoved;
  }

  private stopAt(place: number): void {
    this.glideTarget = null;
    this.moveTo(place);
  }

  private moveTo(place: number): void {
    this.place = this.limit(place);
    if (this.rowHeight > 0) {
      const { place, destination, layout } = this;
      const shownRows = (this.box.height + this.box.coveredHeight) / this.rowHeight;
      const first = layout.indexAt(Math.min(place, destination));
      // What only touches the lower edge is not in sight.
      const last = layout.indexAt(Math.max(place, destination) + shownRows - 0.001);
      if (first !== this.inSight.first || last !== this.inSight.last) this.inSight = { first, last };
    }
    this.notify();
  }

  private limit(place: number): number {
    return Math.max(0, Math.min(place, this.layout.rowCount - this.rowsInView));
  }
}
