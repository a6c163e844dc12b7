import type { ShownSpan } from '../../events/range/item_days.ts';

/** The start in milliseconds, as the device's clock shows it. */
export function startOf({ start }: ShownSpan): number {
  return start.reading;
}

export function endOf({ start, end }: ShownSpan): number {
  return (end ?? start).reading;
}

interface Placed<T> {
  readonly thing: T;
  readonly start: number;
  readonly end: number;
}

interface ClashOptions<T> {
  /** How many milliseconds two things must share to clash. */
  readonly leastShared?: number;
  /** Whether both can be attended, such as the lessons of two children. */
  readonly mayMeet?: (one: T, two: T) => boolean;
}

/** Groups what takes place at the same time. Two things may be in one group only because both clash with a third. */
export class Clashes<T> {
  private readonly clusters: [Placed<T>, ...Placed<T>[]][] = [];
  private end = Number.NEGATIVE_INFINITY;

  constructor(private readonly options: ClashOptions<T> = {}) {}

  /** Adds a thing. They come in the order of their starts. */
  add(thing: T, span: ShownSpan): void {
    const [start, end] = [startOf(span), endOf(span)];
    if (span.allDay || end <= start) return;
    const placed = { thing, start, end };
    if (this.end - start >= this.leastShared) this.clusters.at(-1)?.push(placed);
    else this.clusters.push([placed]);
    this.end = Math.max(this.end, end);
  }

  get groups(): readonly (readonly [T, ...T[]])[] {
    return this.clusters
      .filter(cluster =>
        cluster.some((one, place) => cluster.slice(place + 1).some(two => this.clash(one, two))),
      )
      .map(([first, ...others]) => [first.thing, ...others.map(({ thing }) => thing)]);
  }

  private get leastShared(): number {
    return this.options.leastShared ?? 1;
  }

  private clash(one: Placed<T>, two: Placed<T>): boolean {
    const shared = Math.min(one.end, two.end) - Math.max(one.start, two.start);
    return shared >= this.leastShared && !this.options.mayMeet?.(one.thing, two.thing);
  }
}
