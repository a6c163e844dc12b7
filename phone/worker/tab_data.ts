import { SerialQueue } from '../../src/base/async/serial_queue.ts';
import { withTimeLimit } from '../../src/base/async/time_limit.ts';
import type { Clock } from '../../src/base/time/clock.ts';
import { SqlError } from '../../src/platform/sqlite.ts';
import type { BrowserStore } from './browser_store.ts';

/** What tabs say to one another. */
type Message = { readonly wantedBy: string; readonly isForced: boolean } | { readonly keptFrom: string };

interface DataFiles {
  open(): Promise<void>;
  close(): void;
}

interface TabDataNeeds {
  readonly clock: Clock;
  readonly store: BrowserStore;
  readonly files: DataFiles;
  /** Finishes what is under way, as another tab takes over. */
  finish(): Promise<void>;
}

/**
 * Milliseconds to wait for another tab. One that is just closing lets go in a moment. One that the browser has frozen
 * does not answer.
 */
const patience = 3_000;
/** Milliseconds to wait once somebody has pressed a button: the other tab may have much to write. */
const longPatience = 20_000;
/**
 * Milliseconds after which a hidden page rests: it may be frozen at any time. What it writes comes in quick succession.
 */
const restAfter = 50;

/** Among the notes: the tab that was the last to claim the data. */
export const ownerKey = 'owner';

/**
 * The files of the databases, which one tab can have open at a time. A hidden tab gives them back whenever it has
 * nothing to write: the browser may freeze it, and then it would keep them from all others.
 */
export class TabData {
  readonly id = crypto.randomUUID();
  private readonly others = new BroadcastChannel('data');
  private readonly locks = new SerialQueue();
  private unlock: (() => void) | null = null;
  private opening: Promise<void> | null = null;
  private users = 0;
  private isHidden = false;

  constructor(private readonly needs: TabDataNeeds) {
    this.others.addEventListener('message', ({ data }: MessageEvent<Message>) => {
      if ('wantedBy' in data) void this.answer(data.wantedBy, data.isForced);
    });
  }

  /** Makes this tab the one that works on the data. False while another one keeps them. */
  async claim(isForced: boolean): Promise<boolean> {
    if (!(await this.lock(isForced))) return false;
    // The files are wanted in a moment. Nobody else can open them, so the note may follow.
    this.opening ??= this.orAgain(this.needs.files.open());
    this.use(() => {}).catch(error => console.error('[TabData]', error));
    const note = async (notes: IDBObjectStore) => notes.put(this.id, ownerKey);
    await this.needs.store.change('notes', note, 'relaxed');
    return true;
  }

  /** False when another tab has worked on the data since, so that what this one knows is out of date. */
  async isOurs(): Promise<boolean> {
    return (await this.needs.store.read('notes', ownerKey)) === this.id;
  }

  async use<T>(work: () => T | Promise<T>): Promise<T> {
    this.users++;
    try {
      await this.open();
      return await work();
    } finally {
      this.users--;
      this.restSoon();
    }
  }

  hide(isHidden: boolean): void {
    this.isHidden = isHidden;
    this.restSoon();
  }

  /** Gives the files back. Nobody may be at work on them. */
  rest(): void {
    if (this.opening) this.needs.files.close();
    this.opening = null;
    this.unlock?.();
    this.unlock = null;
  }

  private open(): Promise<void> {
    this.opening ??= this.orAgain(this.openFiles());
    return this.opening;
  }

  /** After a failure, whoever comes next tries again. */
  private orAgain(opening: Promise<void>): Promise<void> {
    return opening.catch(error => {
      this.opening = null;
      throw error;
    });
  }

  private async openFiles(): Promise<void> {
    if (!(await this.lock(false)) || !(await this.isOurs())) {
      this.rest();
      throw new SqlError('closed', 'Another tab works on the databases');
    }
    await this.needs.files.open();
  }

  private restSoon(): void {
    if (!this.isHidden || this.users > 0) return;
    this.needs.clock.after(restAfter, () => {
      if (this.isHidden && this.users === 0) this.rest();
    });
  }

  private lock(isForced: boolean): Promise<boolean> {
    return this.locks.run(() => this.unlock !== null || this.waitForLock(isForced));
  }

  private async waitForLock(isForced: boolean): Promise<boolean> {
    const canceler = new AbortController();
    const { signal } = canceler;
    const hear = ({ data }: MessageEvent<Message>) => {
      if ('keptFrom' in data && data.keptFrom === this.id) canceler.abort();
    };
    this.others.addEventListener('message', hear);
    const locked = new Promise<void>((resolve, reject) => {
      const hold = () =>
        new Promise<void>(unlock => {
          this.unlock = unlock;
          resolve();
        });
      navigator.locks.request('data', { signal }, hold).catch(reject);
    });
    this.say({ wantedBy: this.id, isForced });
    try {
      await withTimeLimit(this.needs.clock, isForced ? longPatience : patience, locked);
      return true;
    } catch {
      canceler.abort();
      return false;
    } finally {
      this.others.removeEventListener('message', hear);
    }
  }

  private async answer(tab: string, isForced: boolean): Promise<void> {
    if (!this.unlock) return;
    if (isForced) {
      await this.needs.finish();
      // Files that are just being opened would stay open.
      await this.opening?.catch(() => {});
      this.rest();
    } else if (!this.isHidden) {
      this.say({ keptFrom: tab });
    }
  }

  private say(message: Message): void {
    this.others.postMessage(message);
  }
}
