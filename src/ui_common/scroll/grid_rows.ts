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
  /** In pixels. Null until the browser has said where it has put them. */
  private offset: number | null = null;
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
    this.offset = null;
    this.jumpCount += 1;
    this.notify();
  }

  /** Where the browser has put them after a jump. In another window there may be room for the place itself. */
  jumped(offset: number): void {
    this.offset = offset;
  }

  scrolled(offset: number): void {
    if (Math.abs(offset - this.offsetNow) < 1) return;
    this.offset = offset;
    this.top = offset / this.height.value;
  }

  private get offsetNow(): number {
    return this.offset ?? this.top * this.height.value;
  }

  /** What lies so many pixels below the upper edge stays there. */
  zoomTo(height: number, y: number): void {
    const before = this.height.value;
    if (Math.abs(height - before) < 0.1) return;
    const top = this.offsetNow / before;
    this.isZooming = true;
    this.cancelEnd();
    this.cancelEnd = this.clock.after(220, () => this.endZoom());
    this.jumpTo(Math.max(top + y / before - y / height, 0));
    this.height.value = height;
  }

  endZoom(): void {
    if (!this.isZooming) return;
    this.cancelEnd();
    this.isZooming = false;
    this.notify();
  }
}
