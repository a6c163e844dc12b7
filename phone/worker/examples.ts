import type { DemoSession } from '../../src/platform/demo_session.ts';
import { BrowserStore, resultOf } from './browser_store.ts';

/** Where a worker keeps what it shows. */
export interface Place {
  /** The name of the `BrowserStore`. */
  readonly store: string;
  /** The folder of the databases. */
  readonly folder: string;
}

export const ownPlace: Place = { store: 'device', folder: '.databases' };
export const examplesPlace: Place = { store: 'examples', folder: '.examples' };

/** Noted in the user's own store once nobody looks at the examples any more. */
const leftKey = 'leftExamples';

/**
 * The examples for somebody who only looks around, in a place of their own. The next page shows them, or the user's own
 * data again.
 */
export class Examples implements DemoSession {
  private readonly own = new BrowserStore(ownPlace.store);

  constructor(private readonly show: (place: Place) => Promise<void>) {}

  async open(preferences: Parameters<DemoSession['open']>[0]): Promise<void> {
    await alone(async () => {
      await this.remove();
      await new BrowserStore(examplesPlace.store).write('preferences', preferences);
    });
    await this.show(examplesPlace);
  }

  /** Shows the user's own data again. The page that comes then removes the examples: this one still has them open. */
  async close(): Promise<void> {
    // Where there is no room for the note, the examples stay until somebody looks around again.
    await this.own.write('notes', { [leftKey]: true }).catch(console.error);
    await this.show(ownPlace);
  }

  /** Removes only examples that somebody has left: another tab may just have opened them. */
  removeLeft(): Promise<void> {
    return alone(async () => {
      if (await this.own.read('notes', leftKey)) await this.remove();
    });
  }

  private async remove(): Promise<void> {
    await resultOf(indexedDB.deleteDatabase(examplesPlace.store));
    const root = await navigator.storage.getDirectory();
    await root.removeEntry(examplesPlace.folder, { recursive: true }).catch(error => {
      if (!(error instanceof DOMException) || error.name !== 'NotFoundError') throw error;
    });
    await this.own.write('notes', { [leftKey]: undefined });
  }
}

/** Does what only one tab may do at a time. */
function alone(work: () => Promise<void>): Promise<void> {
  return navigator.locks.request('examples', work);
}
