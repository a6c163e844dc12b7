import type { DataStore } from './data_store.ts';
import { ServiceKey } from './services.ts';

/** What says how the user calls its data. */
export type NamedStore = Pick<DataStore, 'label' | 'contents'>;

/** Tells the user what has become of damaged data. Only one message is in sight at a time, so each names all of it. */
export interface DataNotices {
  /** In place of what was told of the same thing before. */
  tell(thing: string, sentence: string): void;
  /** From these it knows how the user calls what they keep. */
  addStores(stores: readonly NamedStore[]): void;
  /** A later version of the app has been here, and this one cannot read all that it has left. */
  tellOfNewerData(): void;
  /** Parts of the start, by their labels. */
  tellOfFailedStart(labels: readonly string[]): void;
}

export const dataNoticesKey = new ServiceKey<DataNotices>('dataNotices');
