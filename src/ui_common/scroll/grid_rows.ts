import { ChangeNotifier, type ValueNotifier } from '../../base/change/change_notifier.ts';
import type { Cancel, Clock } from '../../base/time/clock.ts';

/**
 * Rows below one another, of which a few are in sight; two fingers make them higher or lower. Places are told in rows, so
 * that the same ones stay in sight whatever their height.
 */
export class GridRows extends ChangeNotifier {
  /** The place at the upper edge of what is seen of them. */
  top = 0;
  /** Rises when they have to be at their place at once. */
  jumpCount = 0;
  /** Until shortly after the last change of their height. */
  isZooming = false;
  private cancelEnd: Cancel = () => {};

  constructor(
    /** Of one row, in pixels. */
    readonly height: ValueNotifier<number>,
    private readonly clock: Clock,
  ) {
    super();
  }

  jumpTo(top: number): void {
    this.top = top;
    this.jumpCount += 1;
    this.notify();
  }

  scrolled(offset: number): void {
    const { top, height } = this;
    // The browser rounds what it is told: small steps of a zoom must not add up.
    if (Math.abs(offset - top * height.value) >= 1) this.top = offset / height.value;
  }

  /** What lies so many pixels below the upper edge stays there. */
  zoomTo(height: number, y: number): void {
    const before = this.height.value;
    if (Math.abs(height - before) < 0.1) return;
    this.isZooming = true;
    this.cancelEnd();
    this.cancelEnd = this.clock.after(220, () => this.endZoom());
    this.jumpTo(Math.max(this.top + y / before - y / height, 0));
    this.height.value = height;
  }

  endZoom(): void {
    if (!this.isZooming) return;
    this.cancelEnd();
    this.isZooming = false;
    this.notify();
  }
}
