import type { Cancel } from '../time/clock.ts';

/** Tells listeners that something has changed. They read from its owner what it is. */
export interface Listenable {
  /** The result ends the listening. */
  listen(listener: () => void): Cancel;
}

export class ChangeNotifier implements Listenable {
  private readonly listeners = new Set<{ call: () => void }>();

  get hasListeners(): boolean {
    return this.listeners.size > 0;
  }

  listen(listener: () => void): Cancel {
    const entry = { call: listener };
    this.listeners.add(entry);
    return () => this.listeners.delete(entry);
  }

  /** Calls all listeners, also when one of them fails. */
  notify(): void {
    for (const entry of [...this.listeners]) {
      if (!this.listeners.has(entry)) continue;
      try {
        entry.call();
      } catch (error) {
        console.error('[ChangeNotifier]', error);
      }
    }
  }
}

/** A value that tells when it becomes another one. */
export class ValueNotifier<T> extends ChangeNotifier {
  constructor(private current: T) {
    super();
  }

  get value(): T {
    return this.current;
  }

  set value(next: T) {
    if (Object.is(next, this.current)) return;
    this.current = next;
    this.notify();
  }
}

/** Counts changes, for listeners that only need to know that there was one. */
export class RevisionCounter extends ValueNotifier<number> {
  constructor() {
    super(0);
  }

  increment(): void {
    this.value += 1;
  }
}
