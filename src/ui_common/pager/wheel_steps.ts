/**
 * Pixels that make a step. A notch of a mouse wheel is at least as long, also where the browser shows the page larger.
 */
const stepLength = 50;
/**
 * Milliseconds that pass from one step to the next, since a flick of a touchpad begins slowly. After a pause of
 * `longestPause`, the wheel is turned anew.
 */
const shortestPause = 120;
const longestPause = 200;

/** Turns the wheel into single steps: one for each notch of a mouse, one for each flick of a touchpad, which runs on. */
export class WheelSteps {
  private turned = 0;
  private turnedAt = Number.NEGATIVE_INFINITY;
  private steppedAt = Number.NEGATIVE_INFINITY;
  private lastDelta = 0;
  /** The lowest speed since the last step. */
  private lowestSpeed = Number.POSITIVE_INFINITY;
  private isRunningOut = false;

  /** Takes a movement of the wheel. Gives 1 for a step on, -1 for one back, 0 for none. */
  turn(delta: number, time: number): -1 | 0 | 1 {
    const pause = time - this.turnedAt;
    // Two events at once say nothing of the speed.
    const speed = Math.abs(delta) / Math.max(pause, 8);
    this.turnedAt = time;
    if (time - this.steppedAt < shortestPause) {
      this.lowestSpeed = speed;
      return 0;
    }
    const isNotch = delta === this.lastDelta && Math.abs(delta) >= stepLength;
    // The speed rises again: this is another flick, while the last one has not run out.
    const isFaster = this.isRunningOut && speed > 3 * this.lowestSpeed;
    if (isNotch || isFaster || pause > longestPause || delta * this.lastDelta < 0) {
      this.isRunningOut = false;
      this.turned = 0;
    }
    this.lastDelta = delta;
    this.lowestSpeed = Math.min(this.lowestSpeed, speed);
    this.turned += delta;
    if (this.isRunningOut || Math.abs(this.turned) < stepLength) return 0;
    this.isRunningOut = true;
    this.steppedAt = time;
    this.lowestSpeed = Number.POSITIVE_INFINITY;
    return delta > 0 ? 1 : -1;
  }
}
