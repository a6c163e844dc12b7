import type { Cancel, Clock } from '../../base/time/clock.ts';

const firstDelay = 500;
const nextDelay = 100;
/** For so long after the end of a hint, the next one comes sooner. */
const nextWithin = 800;
const longPress = 700;
const stayAfterPress = 4_000;

const nothing = () => {};

/** Draws the hint of a control, or takes it away. */
type DrawHint = (isShown: boolean) => void;

/** Decides when hints come and go. There is one at a time. */
export class HintTiming {
  private control: unknown = null;
  private draw: DrawHint = nothing;
  private isNextSoon = false;
  private stopPress: Cancel = nothing;
  private stopStart: Cancel = nothing;
  private stopEnd: Cancel = nothing;
  private stopForgetting: Cancel = nothing;

  constructor(private readonly clock: Clock) {}

  /** The mouse or the focus rests on the control. */
  rest(control: unknown, draw: DrawHint, delay = firstDelay): void {
    this.turnTo(control, draw);
    this.stopStart = this.clock.after(this.isNextSoon ? nextDelay : delay, () => {
      this.stopForgetting();
      this.isNextSoon = true;
      draw(true);
    });
  }

  press(control: unknown, draw: DrawHint, delay?: number): void {
    this.turnTo(control, draw);
    this.stopPress = this.clock.after(longPress, () => this.rest(control, draw, delay));
  }

  /** The finger is gone, which covered the control: the hint can be read for a while. */
  release(control: unknown): void {
    if (control !== this.control) return;
    this.stopPress();
    this.stopEnd = this.clock.after(stayAfterPress, () => this.end(control));
  }

  end(control: unknown): void {
    if (control !== this.control) return;
    this.stopAll();
    this.control = null;
    this.stopForgetting();
    this.stopForgetting = this.clock.after(nextWithin, () => {
      this.isNextSoon = false;
    });
    this.draw(false);
  }

  private turnTo(control: unknown, draw: DrawHint): void {
    if (this.control !== null && control !== this.control) this.end(this.control);
    this.stopAll();
    this.control = control;
    this.draw = draw;
  }

  private stopAll(): void {
    this.stopPress();
    this.stopStart();
    this.stopEnd();
  }
}
