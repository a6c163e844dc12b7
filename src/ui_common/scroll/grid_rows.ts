import { ChangeNotifier, type ValueNotifier } from '../../base/change/change_notifier.ts';
import type { Cancel, Clock } from '../../base/time/clock.ts';

/**
 * Rows below one another, of which a few are in sight; two fingers make them higher or lower. Places are told in rows, so
 * that the same ones stay in sight whatever their height.
 */
export class GridRows extends ChangeNotifier {
  /** The row at the upper edge of what is in sight, with a fraction. */
  top = 0;
  /** Rises when the rows have to be scrolled to their place at once. */
  jumpCount = 0;
  /** Whether the height of the rows is changing, or was a moment ago. */
  isZooming = false;
  /** How far the rows are scrolled, in pixels. Null until the browser has said where it has put them. */
  private offset: number | null = null;
  private cancelEnd: Cancel = () => {};

  constructor(
    /** The height of a row, in pixels. */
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

  /**
   * Notes where the browser has put the rows after a jump. `top` stays as it was asked for: in another window there may
   * be room for it.
   */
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

  /** Changes the height of the rows. What lies `y` pixels below the upper edge stays there. */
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
