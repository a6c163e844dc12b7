import type { DateTime } from '../base/time/date_time.ts';

/** A store with data of the user's. The start loads it, and a window that closes or hands over waits for it. */
export interface DataStore {
  /** Name of the store in the log. */
  readonly label: string;
  /** What the user calls the data, by file, table or preference. The first entry stands for all of it. */
  readonly contents: Readonly<Record<string, string>>;
  /** Reads what is stored, also once more after a reset. Memory keeps what it had when that fails. */
  load(): Promise<void>;
  /** Resolves when all changes made so far are stored or have failed. */
  finishWrites(): Promise<void>;
}

/** A store whose data show on the calendar. Only those of the shown days have to be there at once. */
export interface DayStore extends DataStore {
  /**
   * Reads ahead what may show on these days, both included, while the rest is not loaded. Tells pages when there was
   * something.
   */
  loadDays(firstDay: DateTime, lastDay: DateTime): Promise<void>;
  /** How many items are in memory by now; only for stores that may hold a great many. */
  readonly itemCount?: number;
  /** Waits until everything is loaded: for a search, a list of birthdays, reminders. */
  whenLoaded(): Promise<void>;
}

/**
 * Whether all data of these stores are there, so that a page may say that there is nothing. False: something cannot be
 * read, of which the start has told the user.
 */
export async function areLoaded(...stores: readonly Pick<DayStore, 'whenLoaded'>[]): Promise<boolean> {
  const outcomes = await Promise.allSettled(stores.map(store => store.whenLoaded()));
  return outcomes.every(({ status }) => status === 'fulfilled');
}
