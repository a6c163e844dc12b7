import { ChangeNotifier } from '../../base/change/change_notifier.ts';
import type { Cancel } from '../../base/time/clock.ts';

/** Whatever lies over the home page, the newest last. The back gesture closes one after the other. */
export class OpenLayers extends ChangeNotifier {
  private layers: readonly { readonly close: () => void }[] = [];
  private isClosing = false;

  get depth(): number {
    return this.layers.length;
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

  /** Closes the newest layers until so many are left. One that is busy stays. */
  closeDownTo(depth: number): void {
    // Told of all at once, so that nobody takes the ones in between for new.
    this.isClosing = true;
    for (const layer of this.layers.slice(depth).reverse()) layer.close();
    this.isClosing = false;
    this.notify();
  }
}
