import { SerialQueue } from '../../src/base/async/serial_queue.ts';
import type { DemoSession } from '../../src/platform/demo_session.ts';
import { BrowserStore, resultOf } from './browser_store.ts';

/** Where a worker keeps what it shows. */
export interface Place {
  /** Of the `BrowserStore`. */
  readonly store: string;
  /** Of the databases. */
  readonly folder: string;
}

export const ownPlace: Place = { store: 'device', folder: '.databases' };
export const examplesPlace: Place = { store: 'examples', folder: '.examples' };

/** What somebody who only looks around finds, in a place of its own. The next page shows it, or the user's own again. */
export class Examples implements DemoSession {
  private readonly changes = new SerialQueue();

  constructor(private readonly show: (place: Place) => Promise<void>) {}

  async open(preferences: Parameters<DemoSession['open']>[0]): Promise<void> {
    await this.remove();
    await new BrowserStore(examplesPlace.store).write('preferences', preferences);
    await this.show(examplesPlace);
  }

  /** The page that comes then removes them: this one still has them open. */
  close(): Promise<void> {
    return this.show(ownPlace);
  }

  remove(): Promise<void> {
    return this.changes.run(async () => {
      await resultOf(indexedDB.deleteDatabase(examplesPlace.store));
      const root = await navigator.storage.getDirectory();
      await root.removeEntry(examplesPlace.folder, { recursive: true }).catch(error => {
        if (!(error instanceof DOMException) || error.name !== 'NotFoundError') throw error;
      });
    });
  }
}
