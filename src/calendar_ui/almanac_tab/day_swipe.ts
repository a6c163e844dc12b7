import { isOnlyPress } from '../../ui_common/drag/is_only_press.ts';

interface Place {
  readonly x: number;
  readonly time: number;
}

/** The least distance of a swipe, in pixels, and its least speed, in pixels a second. Either is enough. */
const farEnough = 48;
const fastEnough = 450;
/** How long a finger rests until it counts as standing still, in milliseconds. */
const rest = 100;

/** Follows a finger that moves sideways over the cards of a day: to the left comes the next day. */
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

  /** Ends the swipe, and says by how many days it leads on. */
  letGo(x: number, time: number): -1 | 0 | 1 {
    const distance = this.start ? x - this.start.x : 0;
    const velocity = this.last && time - this.last.time < rest ? this.velocity : 0;
    this.cancel();
    // A finger that only presses can tremble fast.
    if (isOnlyPress(distance)) return 0;
    if (Math.abs(distance) < farEnough && Math.abs(velocity) < fastEnough) return 0;
    return (Math.abs(distance) >= farEnough ? distance : velocity) > 0 ? -1 : 1;
  }
}
