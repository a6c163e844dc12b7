import { SerialQueue } from '../../src/base/async/serial_queue.ts';
import { TimeLimitError, withTimeLimit } from '../../src/base/async/time_limit.ts';
import type { Clock } from '../../src/base/time/clock.ts';
import type { WindowCalls } from '../../src/platform/remote/host_calls.ts';
import { SqlError } from '../../src/platform/sqlite.ts';
import type { TrayPlace } from '../../src/platform/tray.ts';
import type { WindowRole } from '../../src/platform/windows.ts';
import type { SqliteDatabases } from '../databases/sqlite_databases.ts';
import { WindowDatabases } from './window_databases.ts';

export interface OpenWindow {
  readonly id: string;
  readonly calls: WindowCalls;
}

interface Owner {
  readonly window: OpenWindow;
  readonly databases: WindowDatabases;
  /** Whether it has asked for data since this was last looked at. */
  isAtWork: boolean;
}

/** In seconds. An owner that is silent for so long will write nothing more: the role goes to another window. */
const longestSilence = 5;
/** Seconds for an owner that is at work: it may first have to read thousands of items before it can write. */
const finishLimit = 60;

/** Milliseconds for which the others wait until the former owner is there again. */
const ownerFirst = 3_000;
/** Milliseconds for an answer. A window answers at once, unless it hangs. */
const answerLimit = 5_000;

/**
 * Asked before a window gets the databases. Gives false while somebody else works on them, who is made to stop when it
 * is forced.
 */
type Claim = (isForced: boolean) => Promise<boolean>;

/** Knows the windows, and lends the databases to one of them at a time. */
export class OpenWindows {
  /** Stands for the data folder, as long as it is shown. */
  readonly folder: string = crypto.randomUUID();
  private readonly windows = new Map<string, OpenWindow>();
  private owner: Owner | null = null;
  private lastOwnerId = '';
  private isEnded = false;
  private readonly roleChanges = new SerialQueue();

  constructor(
    private readonly databases: SqliteDatabases,
    private readonly clock: Clock,
    private readonly claim: Claim = async () => true,
  ) {
    databases.repairs.listen(() => this.tellAll(calls => calls.changeRepairs(databases.repairs.value)));
  }

  get hasOwner(): boolean {
    return this.owner !== null;
  }

  isOwner(window: OpenWindow): boolean {
    return this.owner?.window === window;
  }

  async enter(window: OpenWindow, wasOwner: boolean, folder = this.folder): Promise<WindowRole> {
    const role = await this.roleChanges.run(async () => {
      if (this.isEnded || folder !== this.folder) return null;
      this.windows.set(window.id, window);
      // Another window may have changed the data since. This one starts anew when it hears that its role is gone.
      const isOutdated = wasOwner && window.id !== this.lastOwnerId;
      if (!this.owner && !isOutdated) await this.offerTo(window);
      return this.isOwner(window) ? 'owner' : 'guest';
    });
    if (role) return role;
    // What the window knows, and would save, belongs to another folder. Its next page asks again.
    inform(window.calls.startAnew());
    return new Promise(() => {});
  }

  leave(window: OpenWindow): Promise<void> {
    return this.roleChanges.run(async () => {
      // After a broken connection the window may be here again already, under the same name.
      if (this.windows.get(window.id) === window) this.windows.delete(window.id);
      if (this.owner?.window !== window) return;
      await this.takeBack();
      await this.offerToNext();
    });
  }

  /** Lends the data to a window if nobody has them: whoever worked on them outside these windows may have stopped. */
  lookAgain(): Promise<void> {
    return this.roleChanges.run(async () => {
      if (!this.owner) await this.offerToNext();
    });
  }

  takeOver(window: OpenWindow): Promise<void> {
    return this.roleChanges.run(async () => {
      if (this.isOwner(window)) return;
      await this.dismissOwner();
      if (!(await this.claim(true))) throw new Error('Somebody else works on the data');
      this.lendTo(window);
    });
  }

  /** Takes the data from their owner, for somebody outside these windows who takes over. */
  giveUp(): Promise<void> {
    return this.roleChanges.run(() => this.dismissOwner());
  }

  /** Lets the owner finish its writes, and closes all databases for good. */
  end(): Promise<void> {
    return this.roleChanges.run(async () => {
      this.isEnded = true;
      await this.finish();
    });
  }

  /** Lets all windows start anew. The former owner comes first, so that it has the data of the other folder, too. */
  startAnew(): void {
    for (const { id, calls } of this.windows.values()) {
      if (id === this.lastOwnerId) inform(calls.startAnew());
      else this.clock.after(ownerFirst, () => inform(calls.startAnew()));
    }
  }

  databasesOf(window: OpenWindow): WindowDatabases {
    if (this.owner?.window !== window) throw new SqlError('closed', 'Another window works on the databases');
    this.owner.isAtWork = true;
    return this.owner.databases;
  }

  async send(to: string, message: unknown, from: string): Promise<unknown> {
    const window = to === 'owner' ? this.owner?.window : this.windows.get(to);
    if (!window) throw new Error(`There is no window ${to}`);
    return window.calls.answer(message, from);
  }

  /** Tells the owner that the icon was pressed. False when no window is there to answer. */
  async pressTray(place: TrayPlace | null): Promise<boolean> {
    if (!this.owner) return false;
    const heard = withTimeLimit(this.clock, answerLimit, this.owner.window.calls.trayPressed(place));
    return heard.then(
      () => true,
      () => false,
    );
  }

  /**
   * Asks the owner whether the app may end. The user may take their time. A window that is closed meanwhile has nothing
   * against it.
   */
  async mayQuit(): Promise<boolean> {
    return (await this.owner?.window.calls.mayQuit().catch(() => true)) ?? true;
  }

  tellAll(tell: (calls: WindowCalls) => Promise<void>): void {
    for (const { calls } of this.windows.values()) inform(tell(calls));
  }

  private async offerToNext(): Promise<void> {
    const [next] = this.windows.values();
    if (next) await this.offerTo(next);
  }

  private async offerTo(window: OpenWindow): Promise<void> {
    if (await this.claim(false)) this.lendTo(window);
  }

  private async dismissOwner(): Promise<void> {
    const previous = this.owner?.window;
    await this.finish();
    if (previous) inform(previous.calls.changeRole('guest'));
  }

  private lendTo(window: OpenWindow): void {
    if (this.isEnded) return;
    this.owner = { window, databases: new WindowDatabases(this.databases, window.calls), isAtWork: true };
    this.lastOwnerId = window.id;
    inform(window.calls.changeRole('owner'));
  }

  private async finish(): Promise<void> {
    if (!this.owner) return;
    await this.finishWrites(this.owner).catch(error => console.error('[OpenWindows]', error));
    await this.takeBack();
  }

  private async finishWrites(owner: Owner): Promise<void> {
    const finished = owner.window.calls.finishWrites();
    let silence = 0;
    for (let seconds = 1; ; seconds++) {
      owner.isAtWork = false;
      try {
        await withTimeLimit(this.clock, 1_000, finished);
        return;
      } catch (error) {
        silence = owner.isAtWork ? 0 : silence + 1;
        const isOver = silence === longestSilence || seconds === finishLimit;
        if (isOver || !(error instanceof TimeLimitError)) throw error;
      }
    }
  }

  private async takeBack(): Promise<void> {
    const { owner } = this;
    this.owner = null;
    await owner?.databases.release();
  }
}

/** Nothing waits for a window to have heard it; one that is gone needs it no more. */
function inform(told: Promise<void>): void {
  told.catch(() => {});
}
