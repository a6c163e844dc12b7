import { isOnlyPress } from '../../ui_common/drag/is_only_press.ts';

interface Place {
  readonly x: number;
  readonly time: number;
}

/** In pixels, and in pixels a second: less is no swipe. */
const farEnough = 48;
const fastEnough = 450;
/** In milliseconds: a finger that has rested so long is no longer fast. */
const rest = 100;

/** A finger that moves sideways over the cards of a day: to the left comes the next day. */
export class DaySwipe {
  private start: Place | null = null;
  private last: Place | null = null;
  private velocity = 0;

  press(x: number, time: number): void {
    this.start = { x, time };
    this.last = this.start;
    this.velocity = 0;
  }

  moveTo(x: number, time: number): void {
    if (!this.last || time <= this.last.time) return;
    this.velocity = ((x - this.last.x) / (time - this.last.time)) * 1000;
    this.last = { x, time };
  }

  cancel(): void {
    this.start = null;
    this.last = null;
  }

  /** So many days on. */
  letGo(x: number, time: number): -1 | 0 | 1 {
    const distance = this.start ? x - this.start.x : 0;
    const velocity = this.last && time - this.last.time < rest ? this.velocity : 0;
    this.cancel();
    // It can tremble fast.
    if (isOnlyPress(distance)) return 0;
    if (Math.abs(distance) < farEnough && Math.abs(velocity) < fastEnough) return 0;
    return (Math.abs(distance) >= farEnough ? distance : velocity) > 0 ? -1 : 1;
  }
}
