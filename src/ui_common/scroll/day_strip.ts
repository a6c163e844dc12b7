import { ChangeNotifier } from '../../base/change/change_notifier.ts';
import type { DaySpan } from '../../storage/day_changes.ts';

/** Pixels that are laid out to each side of the middle. The browser places what lies further away less exactly. */
const reachInPixels = 500_000;

const endless: DaySpan = { first: Number.NEGATIVE_INFINITY, last: Number.POSITIVE_INFINITY };

/**
 * A row of days, endless unless it has ends, of which a few are in sight. Places are told in days (such as `epochDay`, with
 * a fraction where one is only partly seen): so the same days stay in sight whatever their width. The element that scrolls
 * covers only some years; it is laid around another day when the user comes to rest far from its middle.
 */
export class DayStrip extends ChangeNotifier {
  /** The width of a day in pixels; 0 until the strip has been laid out. */
  columnWidth = 0;
  /** The days that are drawn. The same object until that changes. */
  drawn: DaySpan;
  /** The day in the middle of what scrolls. */
  middle: number;
  /** Rises when the element has to be scrolled to its place at once. */
  jumpCount = 0;
  /** The place to which the strip glides by itself. */
  glideTarget: number | null = null;
  /** The day at the left edge when the strip last rested or was taken hold of. */
  page: number;
  /** Whether a mouse holds the strip. */
  isHeld = false;

  constructor(
    /** How many days are in sight. */
    readonly dayCount: number,
    /** The day at the left edge, with a fraction. */
    public place: number,
    private readonly ends = endless,
  ) {
    super();
    this.middle = place;
    this.page = place;
    this.drawn = this.inSight;
  }

  /** The days that lie to each side of the middle: whole pages, which are whole pixels wide. */
  get reach(): number {
    const { columnWidth, dayCount } = this;
    return columnWidth > 0 ? Math.floor(reachInPixels / columnWidth / dayCount) * dayCount : 0;
  }

  /** The first of the days that the element covers. */
  get firstDay(): number {
    return Math.max(this.middle - this.reach, this.ends.first);
  }

  get lastDay(): number {
    return Math.min(this.middle + this.reach + this.dayCount - 1, this.ends.last);
  }

  /** How far the left edge lies within the element, in pixels. */
  get offset(): number {
    return (this.place - this.firstDay) * this.columnWidth;
  }

  get inSight(): DaySpan {
    // A day that only touches an edge is not in sight.
    const first = Math.floor(this.place + 0.001);
    const last = Math.max(first, Math.ceil(this.place + this.dayCount - 0.001) - 1);
    return this.withinEnds({ first, last });
  }

  get destination(): number {
    return this.glideTarget ?? this.place;
  }

  layOut(columnWidth: number): void {
    this.columnWidth = columnWidth;
    this.jumpTo(this.destination);
  }

  jumpTo(place: number): void {
    this.isHeld = false;
    this.glideTarget = null;
    this.middle = Math.round(place);
    this.page = this.middle;
    this.jumpCount += 1;
    this.moveTo(place);
  }

  /** Moves evenly to a place. Over a long way the days would only rush past: there the strip jumps. */
  glideTo(place: number, longestWay = 2 * this.dayCount): void {
    if (Math.abs(place - this.place) > longestWay) {
      this.jumpTo(place);
    } else {
      this.isHeld = false;
      this.glideTarget = place;
      this.page = Math.round(place);
      this.moveTo(this.place);
    }
  }

  hold(): void {
    this.glideTarget = null;
    this.isHeld = true;
    this.notify();
  }

  endGlide(): void {
    if (this.glideTarget === null) return;
    const place = this.glideTarget;
    this.glideTarget = null;
    this.moveTo(place);
  }

  /** Called when the user takes hold of the strip, perhaps while it glides. */
  interruptGlide(): void {
    this.glideTarget = null;
    this.page = Math.round(this.place);
    this.notify();
  }

  /** Notes how far the browser has scrolled. True when that was not only the answer to a jump. */
  scrolled(offset: number): boolean {
    if (this.columnWidth === 0 || Math.abs(offset - this.offset) < 1) return false;
    this.moveTo(this.firstDay + offset / this.columnWidth);
    return true;
  }

  /** Called when nothing moves any more: nobody notices now when the element is laid around another day. */
  rested(): void {
    this.page = Math.round(this.place);
    this.notify();
    if (Math.abs(this.place - this.middle) > this.reach / 2) this.jumpTo(this.place);
  }

  /** Draws only the days in sight. Called while all that is drawn changes in each frame. */
  keepOnlySight(): void {
    const { inSight, drawn } = this;
    if (drawn.first < inSight.first || drawn.last > inSight.last) this.draw(inSight);
  }

  /** Draws one more of the days to which the user may turn next, or drops those that are far away by now. */
  drawNext(): void {
    const { inSight, drawn, dayCount } = this;
    const wanted = this.withinEnds({ first: inSight.first - dayCount, last: inSight.last + dayCount });
    if (drawn.last < wanted.last) this.draw({ first: drawn.first, last: drawn.last + 1 });
    else if (drawn.first > wanted.first) this.draw({ first: drawn.first - 1, last: drawn.last });
    else if (drawn.last > wanted.last || drawn.first < wanted.first) this.draw(wanted);
  }

  private moveTo(place: number): void {
    this.place = place;
    const { inSight, drawn, dayCount } = this;
    const { first, last } = inSight;
    if (first > drawn.last + 1 || last < drawn.first - 1) {
      this.drawn = inSight;
    } else if (first < drawn.first || last > drawn.last) {
      this.drawn = {
        first: Math.max(Math.min(first, drawn.first), first - 2 * dayCount),
        last: Math.min(Math.max(last, drawn.last), last + 2 * dayCount),
      };
    }
    this.notify();
  }

  private withinEnds({ first, last }: DaySpan): DaySpan {
    const { ends } = this;
    return { first: Math.max(first, ends.first), last: Math.min(last, ends.last) };
  }

  private draw(days: DaySpan): void {
    this.drawn = days;
    this.notify();
  }
}
