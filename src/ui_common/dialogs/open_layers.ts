import { ServiceKey } from '../../app_state/services.ts';
import { ChangeNotifier } from '../../base/change/change_notifier.ts';
import type { Cancel } from '../../base/time/clock.ts';

/** Whatever lies over the home page, the newest last. The back gesture closes one after the other. */
export class OpenLayers extends ChangeNotifier {
  private layers: readonly { readonly close: () => void }[] = [];
  private isClosing = false;
  private leave: (() => void) | null = null;

  get depth(): number {
    return this.layers.length;
  }

  /** So many times the user can go back without leaving the app. */
  get stepsBack(): number {
    return this.depth + (this.leave ? 1 : 0);
  }

  /** What going back does when no layer is open. Null: it leaves the app. */
  set onLeave(leave: (() => void) | null) {
    this.leave = leave;
    if (!this.isClosing) this.notify();
  }

  /** `close` is called when the user goes back. The call returned says that the layer is closed. */
  add(close: () => void): Cancel {
    const layer = { close };
    this.layers = [...this.layers, layer];
    this.notify();
    return () => {
      if (!this.layers.includes(layer)) return;
      this.layers = this.layers.filter(other => other !== layer);
      if (!this.isClosing) this.notify();
    };
  }

  /** Closes the newest layers until so many steps back are left. One that is busy stays. */
  closeDownTo(steps: number): void {
    const { leave, layers } = this;
    // Told of all at once, so that nobody takes the ones in between for new.
    this.isClosing = true;
    for (const layer of layers.slice(leave ? Math.max(steps - 1, 0) : steps).reverse()) layer.close();
    if (steps === 0 && layers.length === 0) leave?.();
    this.isClosing = false;
    this.notify();
  }
}

export const openLayersKey = new ServiceKey<OpenLayers>('openLayers');
