import type { Cancel } from '../time/clock.ts';

/** Tells listeners that something changed; what changed they read from its owner. */
export interface Listenable {
  /** The call returned ends the listening. */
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

  /** A listener that fails does not keep the others from hearing. */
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

/** Counts changes, for those who only need to know that there was one. */
export class RevisionCounter extends ValueNotifier<number> {
  constructor() {
    super(0);
  }

  increment(): void {
    this.value += 1;
  }
}
