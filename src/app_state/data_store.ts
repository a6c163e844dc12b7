import { SerialQueue } from '../base/async/serial_queue.ts';
import type { DateTime } from '../base/time/date_time.ts';
import { SqlError } from '../platform/sqlite.ts';
import type { ChangeEffects } from './effects.ts';

/** Whatever keeps data of the user's. The start loads it, and a window that closes or hands over waits for it. */
export interface DataStore {
  /** Names it in the log. */
  readonly label: string;
  /** Reads what is stored, also once more after a reset. Memory keeps what it had when that fails. */
  load(): Promise<void>;
  /** Resolves when all changes made so far are stored or have failed. */
  finishWrites(): Promise<void>;
}

/** Its data show on the calendar, and only those of the days that are shown have to be there at once. */
export interface DayStore extends DataStore {
  /** Until all is loaded: reads ahead what may show on these days, both included, and tells when there was something. */
  loadDays(firstDay: DateTime, lastDay: DateTime): Promise<void>;
  /** How many items are in memory by now, of a store that may hold a great many. */
  readonly itemCount?: number;
  /** For whoever needs all of it: a search, a list of birthdays, reminders. */
  whenLoaded(): Promise<void>;
}

/** The changes of one store: one after the other, and none before what is stored has been read. */
export class StoreQueue {
  private readonly jobs = new SerialQueue();
  private loaded = false;

  constructor(
    private readonly label: string,
    private readonly read: () => Promise<void>,
    private readonly effects: Pick<ChangeEffects, 'saving' | 'writeFailed'>,
  ) {}

  get isLoaded(): boolean {
    return this.loaded;
  }

  load(): Promise<void> {
    return this.jobs.run(() => this.readStored());
  }

  /** For what only reads, but may conclude nothing from data that is missing. */
  whenLoaded(): Promise<void> {
    return this.jobs.run(() => this.ensureLoaded());
  }

  /** A change made while nothing could be read tries to read again, and fails with it. */
  run<T>(change: () => T | Promise<T>): Promise<T> {
    const done = this.jobs.run(async () => {
      try {
        await this.ensureLoaded();
        return await change();
      } catch (error) {
        if (error instanceof SqlError) this.effects.writeFailed(this.label, error);
        throw error;
      }
    });
    this.effects.saving(done);
    return done;
  }

  finishWrites(): Promise<void> {
    return this.jobs.run(() => {});
  }

  private async ensureLoaded(): Promise<void> {
    if (!this.loaded) await this.readStored();
  }

  private async readStored(): Promise<void> {
    this.loaded = false;
    await this.read();
    this.loaded = true;
  }
}
