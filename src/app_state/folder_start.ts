import type { DataStore } from './data_store.ts';
import type { Services } from './services.ts';

/** One step of the start. The label names it in the log. */
export interface StartTask {
  readonly label: string;
  run(): unknown;
}

/** What a folder has to do before the home page can show the user's data. */
export interface FolderStart {
  /** What all stores build on, one after the other. */
  readonly first?: readonly StartTask[];
  /** Loaded before all others, one after the other. */
  readonly baseStores?: readonly DataStore[];
  /** Loaded side by side. */
  readonly stores?: readonly DataStore[];
  /** What joins several stores, once all are loaded; one after the other. */
  readonly afterwards?: readonly StartTask[];
}

/**
 * Creates the shared instances of a folder, not yet started, and provides them: a screen finds its manager also when
 * that fails. Those of lower folders are there by then.
 */
export type StartFolder = (services: Services) => FolderStart;
