import { ServiceKey } from '../../app_state/services.ts';
import { ChangeNotifier } from '../../base/change/change_notifier.ts';
import type { Cancel, Clock } from '../../base/time/clock.ts';

interface OpenLayer {
  readonly close: () => unknown;
  readonly giveWay: (() => unknown) | null;
}

/** Milliseconds until a layer that is busy is asked again to close. */
const busyPause = 100;

/** Whatever lies over the home page, the newest last. The back gesture closes one after the other. */
export class OpenLayers extends ChangeNotifier {
  private layers: readonly OpenLayer[] = [];
  private isClosing = false;
  private leave: (() => void) | null = null;

  get depth(): number {
    return this.layers.length;
  }

  /** Whether something else than a part of the home page is in sight. Keys are meant for that then. */
  get coversHome(): boolean {
    return this.layers.some(({ giveWay }) => giveWay !== null);
  }

  /** How many times the user can go back without leaving the app. */
  get stepsBack(): number {
    return this.depth + (this.leave ? 1 : 0);
  }

  /** Sets what going back does when no layer is open. Null: it leaves the app. */
  set onLeave(leave: (() => void) | null) {
    this.leave = leave;
    if (!this.isClosing) this.notify();
  }

  /**
   * Adds a layer. `close` is called when the user goes back. `giveWay` is called when something else is to be shown,
   * and gives false when the user wants to stay; it is null for a part of a page. The result is called when the
   * layer is closed.
   */
  add(close: () => unknown, giveWay: (() => unknown) | null = close): Cancel {
    const layer = { close, giveWay };
    this.layers = [...this.layers, layer];
    this.notify();
    return () => {
      if (!this.layers.includes(layer)) return;
      this.layers = this.layers.filter(other => other !== layer);
      if (!this.isClosing) this.notify();
    };
  }

  /**
   * Closes all that covers the home page, to make room for something else. Waits for what is busy. False when the user
   * wants to stay somewhere.
   */
  async leaveAll(clock: Clock): Promise<boolean> {
    for (;;) {
      const newest = this.layers.findLast(({ giveWay }) => giveWay !== null);
      if (!newest) return true;
      if ((await newest.giveWay?.()) === false) return false;
      if (this.layers.includes(newest)) {
        await new Promise<void>(resolve => clock.after(busyPause, resolve));
      }
    }
  }

  /** Closes the newest layers until so many steps back are left. One that is busy stays. */
  closeDownTo(steps: number): void {
    const { leave, layers } = this;
    // Listeners hear of all closed layers at once, or they would take those in between for new.
    this.isClosing = true;
    for (const layer of layers.slice(leave ? Math.max(steps - 1, 0) : steps).reverse()) layer.close();
    if (steps === 0 && layers.length === 0) leave?.();
    this.isClosing = false;
    this.notify();
  }
}

export const openLayersKey = new ServiceKey<OpenLayers>('openLayers');
