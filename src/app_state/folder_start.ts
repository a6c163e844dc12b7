import type { DataStore, DayStore } from './data_store.ts';
import type { Services } from './services.ts';

/** One step of the start. The label names it in the log. */
export interface StartTask {
  readonly label: string;
  run(): unknown;
}

/** What a folder has to do when the app starts. */
export interface FolderStart {
  /** What all stores build on, one after the other. The first page waits for it. */
  readonly first?: readonly StartTask[];
  /** Loaded side by side, before the first page. */
  readonly stores?: readonly DataStore[];
  /** The first page waits only for its days; they are loaded behind it. */
  readonly dayStores?: readonly DayStore[];
  /** What the first page does without: fetched and run when that is drawn, before anything is `started`. */
  readonly later?: readonly StartTask[];
}

/**
 * Creates the shared instances of a folder, not yet started, and provides them: a screen finds its manager also when
 * that fails. Those of lower folders are there by then.
 */
export type StartFolder = (services: Services) => FolderStart;
