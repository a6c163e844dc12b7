import type { DataStore } from './data_store.ts';
import { ServiceKey } from './services.ts';

/** The part of a store that says what the user calls its data. */
export type NamedStore = Pick<DataStore, 'label' | 'contents'>;

/**
 * Tells the user what has become of damaged data. Only one message is in sight at a time, so each names everything that
 * is damaged.
 */
export interface DataNotices {
  /** Adds a sentence about a thing, in place of an earlier one about it. */
  tell(thing: string, sentence: string): void;
  /** Makes known what the user calls the data of these stores. */
  addStores(stores: readonly NamedStore[]): void;
  /** Tells that a later version of the app has been here, which has left data that this one cannot read. */
  tellOfNewerData(): void;
  /** Tells which parts of the start have failed, by their labels. */
  tellOfFailedStart(labels: readonly string[]): void;
}

export const dataNoticesKey = new ServiceKey<DataNotices>('dataNotices');
