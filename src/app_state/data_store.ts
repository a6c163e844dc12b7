import type { DateTime } from '../base/time/date_time.ts';

/** Whatever keeps data of the user's. The start loads it, and a window that closes or hands over waits for it. */
export interface DataStore {
  /** Names it in the log. */
  readonly label: string;
  /** What the user calls that which it keeps, by file, table or preference. The first stands for all of it. */
  readonly contents: Readonly<Record<string, string>>;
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

/** For whoever would say that there is nothing. False: something cannot be read, of which the start has told the user. */
export async function areLoaded(...stores: readonly Pick<DayStore, 'whenLoaded'>[]): Promise<boolean> {
  const outcomes = await Promise.allSettled(stores.map(store => store.whenLoaded()));
  return outcomes.every(({ status }) => status === 'fulfilled');
}
