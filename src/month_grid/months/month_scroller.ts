import { ChangeNotifier } from '../../base/change/change_notifier.ts';
import type { PixelSpan } from '../grid/month_layout.ts';
import type { MonthListLayout } from './month_list_layout.ts';

/** Some months, from the first to the last, both included. */
export interface MonthRange {
  readonly first: number;
  readonly last: number;
}

const nothing: PixelSpan = { top: 0, bottom: 0 };

/** The room that a list has on the page. */
export interface MonthListBox {
  readonly width: number;
  readonly height: number;
  /** How much of the list lies below, under what floats over the page. */
  readonly coveredHeight: number;
}

/** The state behind a `MonthList`, which calls these functions. */
export interface MonthListState {
  readonly scroller: MonthScroller;
  layOut(box: MonthListBox): void;
  /** Called when the list has moved, whoever moved it. */
  scrolled(offset: number): void;
  /** Called when the list stands still, and no finger holds it. */
  rested(): void;
}

/**
 * Where an endless list of months stands. Places are told in rows of the layout: so the same days stay in sight when
 * they become higher or lower, also while the list is hidden.
 */
export class MonthScroller extends ChangeNotifier {
  box: MonthListBox = { width: 0, height: 0, coveredHeight: 0 };
  /** The height of a row, in pixels. 0 until the list has been laid out. */
  rowHeight = 0;
  /** The months that are seen now and on the way to where the list is going. The same object until that changes. */
  inSight: MonthRange = { first: 0, last: -1 };
  /** The months that are drawn, in their order. The same list until that changes. */
  drawn: readonly number[] = [];
  /** The place to which the list glides by itself. */
  glideTarget: number | null = null;
  /** Rises when the list has to be scrolled to its place at once. */
  jumpCount = 0;
  private hasJumped = false;

  constructor(
    readonly layout: MonthListLayout,
    /** The row at the upper edge, with a fraction. */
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

  /** Which row fills most of the view, or soon will: the first of those that show equally much. */
  get mostVisibleRow(): number {
    const { destination: top, rowsInView } = this;
    const bottom = top + rowsInView;
    let [mostVisible, mostShare] = [Math.floor(top), 0];
    for (let row = mostVisible; row < bottom; row++) {
      const share = Math.min(row + 1, bottom) - Math.max(row, top);
      if (share > mostShare + 0.001) [mostVisible, mostShare] = [row, share];
    }
    return mostVisible;
  }

  /**
   * The part of a month that is seen, if the list has jumped there: all of that has to be drawn in one go. Nothing of
   * what scrolls in or lies beside.
   */
  sightOf(index: number): PixelSpan {
    if (!this.hasJumped || index < this.inSight.first || index > this.inSight.last) return nothing;
    const top = (this.place - this.layout.startRowOf(index)) * this.rowHeight;
    return { top, bottom: top + this.box.height + this.box.coveredHeight };
  }

  /** Draws one more of the months to which the user may turn next, and drops those that are far away by now. */
  drawNext(today: number): void {
    const { first, last } = this.inSight;
    const seen = this.drawn.filter(index => index >= first && index <= last);
    // The current month and the next one stay drawn, too: at the end of a month the next one is shown with it.
    const near = [...seen, last + 1, first - 1, today, today + 1];
    const next = near.find(index => index >= 0 && index < this.layout.count && !this.drawn.includes(index));
    const kept = this.drawn.filter(index => near.includes(index));
    if (next === undefined && kept.length === this.drawn.length) return;
    this.drawn = inOrder(next === undefined ? kept : [...kept, next]);
    this.notify();
  }

  /**
   * Keeps only the months in sight. A hidden list comes back sooner with these, and the rest is drawn again when there
   * is time.
   */
  dropUnseen(): void {
    const { first, last } = this.inSight;
    this.drawn = this.drawn.filter(index => index >= first && index <= last);
  }

  layOut(box: MonthListBox, rowHeight: number, place = this.destination): void {
    this.box = box;
    this.rowHeight = rowHeight;
    this.jumpTo(place);
  }

  jumpTo(place: number): void {
    this.glideTarget = null;
    this.jumpCount += 1;
    this.hasJumped = true;
    this.moveTo(place);
  }

  /** Moves evenly to a place. Over a long way the months would only rush past: there the list jumps. */
  glideTo(place: number): void {
    const target = this.limit(place);
    if (Math.abs(target - this.place) > 2 * this.rowsInView) {
      this.jumpTo(target);
    } else {
      this.glideTarget = target;
      this.hasJumped = false;
      this.moveTo(this.place);
    }
  }

  /** Called when the list has arrived. */
  endGlide(): void {
    if (this.glideTarget !== null) this.stopAt(this.glideTarget);
  }

  /** Called when the user takes hold of the list while it glides. */
  interruptGlide(): void {
    if (this.glideTarget !== null) this.stopAt(this.place);
  }

  /** Notes how far the browser has scrolled. True when that was not only the answer to a jump. */
  scrolled(offset: number): boolean {
    const hasMoved = Math.abs(offset - this.offset) > 0.5;
    if (hasMoved && this.rowHeight > 0) {
      this.hasJumped = false;
      this.moveTo(offset / this.rowHeight);
    }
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
      // A month that only touches the lower edge is not in sight.
      const last = layout.indexAt(Math.max(place, destination) + shownRows - 0.001);
      if (first !== this.inSight.first || last !== this.inSight.last) this.see({ first, last });
    }
    this.notify();
  }

  private see({ first, last }: MonthRange): void {
    const isOnward = last > this.inSight.last;
    this.inSight = { first, last };
    // The browser scrolls on without waiting for what is drawn: there the next month has to be ready.
    const [from, to] = this.hasJumped ? [first, last] : isOnward ? [first, last + 1] : [first - 1, last];
    const added: number[] = [];
    for (let index = Math.max(from, 0); index <= Math.min(to, this.layout.count - 1); index++) {
      if (!this.drawn.includes(index)) added.push(index);
    }
    if (added.length > 0) this.drawn = inOrder([...this.drawn, ...added]);
  }

  private limit(place: number): number {
    return Math.max(0, Math.min(place, this.layout.rowCount - this.rowsInView));
  }
}

function inOrder(indexes: readonly number[]): readonly number[] {
  return indexes.toSorted((a, b) => a - b);
}
