import type { DataStore, DayStore } from './data_store.ts';
import type { Services } from './services.ts';

/** One step of the start. The label names it in the log. */
export interface StartTask {
  readonly label: string;
  run(): unknown;
}

/** What a folder has to do when the app starts. */
export interface FolderStart {
  /**
   * Run one after the other before any store is loaded, since all stores build on them. The first page waits for them.
   */
  readonly first?: readonly StartTask[];
  /** Loaded side by side. The first page waits for all of them. */
  readonly stores?: readonly DataStore[];
  /** Stores of which the first page needs only its own days; the rest is loaded behind it. */
  readonly dayStores?: readonly DayStore[];
  /** Fetched and run once the first page is drawn, before the moment `started`. */
  readonly later?: readonly StartTask[];
}

/**
 * Creates the shared instances of a folder without starting them, and provides them: so a screen finds its manager even
 * when the start of that fails. Those of lower folders are there already.
 */
export type StartFolder = (services: Services) => FolderStart;
