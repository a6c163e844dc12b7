import type { StoreQueue } from './store_queue.ts';

/** A manager's records in memory: when they are read, and when all their changes are stored. */
export abstract class StoredRecords {
  /** Reads the records, and runs their changes. */
  protected abstract readonly store: StoreQueue;

  /** Whether all records are in memory. Until then it holds those of the first days at most. */
  get isLoaded(): boolean {
    return this.store.isLoaded;
  }

  load(): Promise<void> {
    return this.store.load();
  }

  whenLoaded(): Promise<void> {
    return this.store.whenLoaded();
  }

  finishWrites(): Promise<void> {
    return this.store.finishWrites();
  }
}
