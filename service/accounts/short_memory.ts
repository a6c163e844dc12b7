import type { ServiceClock } from '../service_clock.ts';

/** Forgets each entry when its time is over. */
export class ShortMemory<Value> {
  /** The oldest first. */
  private readonly entries = new Map<string, { readonly end: number; readonly value: Value }>();

  constructor(
    private readonly clock: ServiceClock,
    private readonly milliseconds: number,
  ) {}

  get(key: string): Value | undefined {
    this.forget();
    return this.entries.get(key)?.value;
  }

  /** Stores a value, whose time begins anew. */
  set(key: string, value: Value): void {
    this.entries.delete(key);
    this.entries.set(key, { end: this.clock.instant + this.milliseconds, value });
  }

  delete(key: string): void {
    this.entries.delete(key);
  }

  private forget(): void {
    for (const [key, { end }] of this.entries) {
      if (end > this.clock.instant) return;
      this.entries.delete(key);
    }
  }
}
