import { ServiceKey } from '../../app_state/services.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import type { OpenLayers } from '../dialogs/open_layers.ts';

export interface LoadingStatus {
  readonly text: string;
  /** How much is done, from 0 to 1, or null where nobody can tell. */
  readonly progress: number | null;
  /** Gives up. For work that waits for somebody who may never come. */
  readonly cancel?: (() => void) | undefined;
}

/** Says how far the work has come. */
export type ReportProgress = (text: string, progress?: number) => void;

/** Lies over the whole app while the user has to wait for something. */
export class LoadingOverlay {
  /** What the newest work says that still runs. */
  readonly status = new ValueNotifier<LoadingStatus | null>(null);
  private running: readonly { status: LoadingStatus }[] = [];

  constructor(private readonly openLayers: OpenLayers) {}

  /** Shows the text until the work has ended, however it ends, and gives its outcome. */
  async showWhile<T>(
    text: string,
    work: (report: ReportProgress) => T | Promise<T>,
    cancel?: () => void,
  ): Promise<T> {
    const own = { status: { text, progress: null, cancel } as LoadingStatus };
    this.tell([...this.running, own]);
    // The back gesture leads nowhere meanwhile, unless the user may give up.
    const leave = this.openLayers.add(cancel ?? (() => {}));
    try {
      return await work((text, progress) => {
        const done = progress === undefined ? null : Math.min(Math.max(progress, 0), 1);
        own.status = { text, progress: done, cancel };
        this.tell(this.running);
      });
    } finally {
      leave();
      this.tell(this.running.filter(other => other !== own));
    }
  }

  private tell(running: readonly { status: LoadingStatus }[]): void {
    this.running = running;
    this.status.value = running.at(-1)?.status ?? null;
  }
}

export const loadingOverlayKey = new ServiceKey<LoadingOverlay>('loadingOverlay');
