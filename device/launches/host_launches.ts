import { ChangeNotifier } from '../../src/base/change/change_notifier.ts';
import type { Clock } from '../../src/base/time/clock.ts';
import type { PickedFile } from '../../src/platform/files.ts';
import type { Launches } from '../../src/platform/launches.ts';

/** A file with what it held when the user opened it: nobody else may name files for the app to read. */
export interface OpenedFile {
  readonly path: string;
  readonly bytes: Uint8Array;
}

/** A link, or a calendar file. */
export type Opened = string | OpenedFile;

/** Some desktops tell twice of one press. */
const repeatTime = 1_000;

export class HostLaunches implements Launches {
  readonly arrivals = new ChangeNotifier();
  private waiting: readonly Opened[] = [];
  private readonly recent = new Set<string>();
  /** The file that a window has, but does not show yet. */
  private unsettled: { readonly path: string; readonly window: string } | null = null;

  constructor(private readonly clock: Clock) {}

  receive(opened: Opened): void {
    const key = keyOf(opened);
    if (this.recent.has(key)) return;
    this.recent.add(key);
    this.clock.after(repeatTime, () => this.recent.delete(key));
    // What is opened again, because nothing had happened yet, comes once, and last.
    this.waiting = [...this.waiting.filter(other => keyOf(other) !== key), opened];
    this.arrivals.notify();
  }

  async takeLink(): Promise<string | null> {
    const link = this.waiting.find(opened => typeof opened === 'string');
    this.waiting = this.waiting.filter(opened => opened !== link);
    return link ?? null;
  }

  async takeFile(window = ''): Promise<PickedFile | null> {
    const file = this.waiting.find(opened => typeof opened !== 'string');
    if (!file || this.unsettled?.window === window) return null;
    this.unsettled = { path: file.path, window };
    return { name: file.path.replace(/.*[/\\]/s, ''), type: 'text/calendar', bytes: file.bytes };
  }

  async settleFile(window = ''): Promise<void> {
    const { unsettled } = this;
    if (unsettled?.window !== window) return;
    this.unsettled = null;
    // The file is done with, also when the user has pressed again meanwhile.
    this.waiting = this.waiting.filter(opened => keyOf(opened) !== unsettled.path);
  }
}

function keyOf(opened: Opened): string {
  return typeof opened === 'string' ? opened : opened.path;
}
