/** One notch of a mouse wheel. */
const stepLength = 100;
const shortestPause = 120;
const longestPause = 300;

/** Turns the wheel into single steps, so that the long run-out of a touchpad does not rush through the years. */
export class WheelSteps {
  private turned = 0;
  private turnedAt = 0;
  private steppedAt = Number.NEGATIVE_INFINITY;

  /** 1 for a step on, -1 for one back, 0 for none yet. */
  turn(delta: number, time: number): -1 | 0 | 1 {
    const goesOn = time - this.turnedAt < longestPause && delta * this.turned >= 0;
    this.turned = goesOn ? this.turned + delta : delta;
    this.turnedAt = time;
    if (Math.abs(this.turned) < stepLength) return 0;
    this.turned = 0;
    if (time - this.steppedAt < shortestPause) return 0;
    this.steppedAt = time;
    return delta > 0 ? 1 : -1;
  }
}
