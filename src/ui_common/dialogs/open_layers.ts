import { ChangeNotifier } from '../../base/change/change_notifier.ts';
import type { Cancel } from '../../base/time/clock.ts';

/** Whatever lies over the home page, the newest last. The back gesture closes one after the other. */
export class OpenLayers extends ChangeNotifier {
  private layers: readonly { readonly close: () => void }[] = [];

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
      this.notify();
    };
  }

  /** Closes the newest layers until so many are left. */
  closeDownTo(depth: number): void {
    const closing = this.layers.slice(depth).reverse();
    // All at once, so that nobody takes the ones in between for new.
    this.layers = this.layers.slice(0, depth);
    for (const layer of closing) layer.close();
    this.notify();
  }
}
