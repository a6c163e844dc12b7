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

/** Among the notes of the user's own store: nobody looks at the examples any more. */
const leftKey = 'leftExamples';

/** What somebody who only looks around finds, in a place of its own. The next page shows it, or the user's own again. */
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

  /** The page that comes then removes them: this one still has them open. */
  async close(): Promise<void> {
    // Where there is no room for the note, they stay until somebody looks around again.
    await this.own.write('notes', { [leftKey]: true }).catch(console.error);
    await this.show(ownPlace);
  }

  /** Another tab may just have opened them: only those that somebody has left. */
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

/** Of all tabs. */
function alone(work: () => Promise<void>): Promise<void> {
  return navigator.locks.request('examples', work);
}
