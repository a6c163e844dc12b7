import type { ShownSpan } from '../../events/range/item_days.ts';

/** In milliseconds, as the device's clock shows it. */
export function startOf({ start }: ShownSpan): number {
  return start.reading;
}

export function endOf({ start, end }: ShownSpan): number {
  return (end ?? start).reading;
}

/** Puts together what takes place at the same time, if only by way of others. */
export class Clashes<T> {
  private readonly clusters: [T, ...T[]][] = [];
  private end = Number.NEGATIVE_INFINITY;

  /** Those that share less than so many milliseconds do not clash. */
  constructor(private readonly leastShared = 1) {}

  /** They come in the order of their starts. */
  add(thing: T, span: ShownSpan): void {
    const [start, end] = [startOf(span), endOf(span)];
    if (span.allDay || end <= start) return;
    if (this.end - start >= this.leastShared) this.clusters.at(-1)?.push(thing);
    else this.clusters.push([thing]);
    this.end = Math.max(this.end, end);
  }

  get groups(): readonly (readonly [T, ...T[]])[] {
    return this.clusters.filter(({ length }) => length > 1);
  }
}
