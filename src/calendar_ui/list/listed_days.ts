import type { DateTime } from '../../base/time/date_time.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import type { DayEntries, LoadedDays } from './loaded_days.ts';

/** A day in its place, in pixels from the upper end of all that scrolls. */
interface ListedDay extends DayEntries {
  readonly top: number;
  readonly height: number;
}

/** A day with the cards that are drawn of it, from `from` to the one before `to`: a day with many reaches far. */
export interface DrawnDay extends ListedDay {
  readonly from: number;
  readonly to: number;
}

/** Heights in pixels. */
export interface ListSizes {
  /** The part of the list that is in sight. */
  readonly view: number;
  /** The heading of a day. */
  readonly head: number;
  /** A card, with the gap below it. */
  readonly card: number;
}

/**
 * Room above the first day and below the last one, in pixels. What is read later comes into it, so that nothing moves
 * that is seen.
 */
const reach = 100_000;
/** How far the list is scrolled until it is drawn again, in pixels: most frames draw nothing. */
const stepHeight = 400;

/** Places the days of an endless list. It reads on before the user comes to the end of what is there. */
export class ListedDays {
  days: readonly ListedDay[] = [];
  /** How far the list is scrolled. */
  offset = reach;
  /** The offset to which the list is gliding; null while it is not. */
  glideTarget: number | null = null;
  /** Rises when the list has to jump to its place. */
  jumpCount = 0;

  constructor(
    private readonly loaded: LoadedDays,
    public sizes: ListSizes,
  ) {}

  /** Height of all that scrolls. Every day can come to the top, also the last one. */
  get height(): number {
    const { top, height } = this.last;
    return this.loaded.endsAt('after') ? top + Math.max(height, this.sizes.view) : top + height + reach;
  }

  /** The day at the top. */
  get current(): ListedDay {
    return this.days.find(({ top, height }) => top + height > this.offset + 1) ?? this.last;
  }

  get last(): ListedDay {
    const last = this.days.at(-1);
    if (!last) throw new Error('A list shows a day from its beginning');
    return last;
  }

  /** While this number is the same, so is what is drawn. */
  get step(): number {
    return Math.floor(this.offset / stepHeight);
  }

  get drawn(): readonly DrawnDay[] {
    const { view, head, card } = this.sizes;
    const first = (this.step - 1) * stepHeight;
    const last = (this.step + 2) * stepHeight + view;
    return this.days
      .filter(({ top, height }) => top < last && top + height > first)
      .map(listed => {
        const cardAt = (place: number) => (place - listed.top - head) / card;
        const to = Math.min(Math.ceil(cardAt(last)), listed.entries.length);
        return { ...listed, from: Math.max(Math.floor(cardAt(first)), 0), to };
      });
  }

  /** Whether what begins at this moment is seen, or will be as soon as it is read. */
  isInSight({ epochDay, timeOfDay }: DateTime): boolean {
    const { view, head, card } = this.sizes;
    const listed = this.days.find(({ day }) => day >= epochDay);
    if (!listed || epochDay < this.current.day) return false;
    const isEarlier = ({ start, allDay }: ViewEntry) => allDay || start.timeOfDay < timeOfDay;
    const earlier = listed.day === epochDay && timeOfDay > 0 ? listed.entries.filter(isEarlier).length : 0;
    const top = listed.top + earlier * card;
    return top >= this.offset - 1 && top + head < this.offset + view;
  }

  /** Brings a day to the top, whether there is anything on it or not. */
  showDay(day: number): void {
    this.loaded.beginAt(day);
    this.days = [];
    this.offset = reach;
    this.glideTarget = null;
    this.jumpCount += 1;
    this.place(day, reach);
    this.fill();
  }

  resize(sizes: ListSizes): void {
    const { day, top } = this.current;
    const hasSameCards = sizes.card === this.sizes.card;
    this.sizes = sizes;
    this.jumpCount += 1;
    this.place(day, hasSameCards ? top : this.offset);
    this.fill();
  }

  scrollTo(offset: number): void {
    this.offset = offset;
    this.fill();
  }

  /** Glides by pages. The heading of a day stays in sight, so a page has less than the view. */
  turnPages(count: number): void {
    const { view, head } = this.sizes;
    const target = (this.glideTarget ?? this.offset) + count * (view - head);
    this.glideTarget = Math.max(0, Math.min(target, this.height - view));
  }

  endGlide(): void {
    this.glideTarget = null;
  }

  /** Makes room above the first day. While the list moved, that would have stopped it. */
  rest(): void {
    this.makeRoom(reach / 2);
  }

  /**
   * Reads all days again. What stands at the top stays there: a card or, where its day has not been scrolled, the
   * heading.
   */
  readAgain(): void {
    const { current, offset } = this;
    const { view, card } = this.sizes;
    const far = 10 * view;
    this.loaded.keep({
      first: this.days.findLast(({ top, height }) => top + height < offset - far)?.day ?? -Infinity,
      last: this.days.find(({ top }) => top > offset + view + far)?.day ?? Infinity,
    });
    this.loaded.readAgain();
    this.place(current.day, current.top);
    if (offset <= current.top + 1) {
      this.fill();
      return;
    }

    const { entries = [], height = 0 } = this.days.find(({ day }) => day === current.day) ?? {};
    const index = Math.max(Math.floor((offset - current.top) / card), 0);
    const nextIndex = entries.findIndex(({ id }) => id === current.entries[index]?.id);
    let top = current.top - (nextIndex < 0 ? 0 : nextIndex - index) * card;
    if (top + height <= offset) top = offset - Math.max(entries.length - 1, 0) * card;
    if (top !== current.top) this.place(current.day, top);
    this.fill();
  }

  /** Reads on until two views are there beyond each edge. */
  private fill(): void {
    const ahead = 2 * this.sizes.view;
    const isNear = {
      before: () => (this.days[0]?.top ?? 0) > this.offset - ahead,
      after: () => this.last.top + this.last.height < this.offset + this.sizes.view + ahead,
    };
    for (const side of ['after', 'before'] as const) {
      while (isNear[side]() && this.loaded.extend(side)) this.place(this.current.day, this.current.top);
    }
    this.makeRoom(5 * this.sizes.view);
  }

  /** Gives one day its place, and puts the others above and below it. */
  private place(anchor: number, place: number): void {
    const { loaded, sizes } = this;
    // A day to which the user has come stays, also without anything on it.
    const empty = new Set(this.days.filter(({ entries }) => entries.length === 0).map(({ day }) => day)).add(
      anchor,
    );
    for (const { day } of loaded.days) empty.delete(day);
    const { first, last } = loaded.span;
    const added = [...empty].filter(day => day >= first && day <= last).map(day => ({ day, entries: [] }));
    const days = [...loaded.days, ...added].sort((a, b) => a.day - b.day);

    const heightOf = ({ entries }: DayEntries) => sizes.head + entries.length * sizes.card;
    let next = days.reduce((top, listed) => (listed.day < anchor ? top - heightOf(listed) : top), place);
    this.days = days.map(listed => {
      const [top, height] = [next, heightOf(listed)];
      next += height;
      return { ...listed, top, height };
    });
  }

  /** Leaves at least so much room above the first day, or none when nothing comes before it. */
  private makeRoom(least: number): void {
    const top = this.days[0]?.top ?? 0;
    const wanted = this.loaded.endsAt('before') ? 0 : top < least ? reach : top;
    if (wanted === top) return;
    const distance = wanted - top;
    this.days = this.days.map(listed => ({ ...listed, top: listed.top + distance }));
    this.offset = Math.max(this.offset + distance, 0);
    if (this.glideTarget !== null) this.glideTarget += distance;
    this.jumpCount += 1;
  }
}
