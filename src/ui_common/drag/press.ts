import type { Cancel, Clock } from '../../base/time/clock.ts';
import type { Point } from '../menus/menu_place.ts';
import { isOnlyPress } from './is_only_press.ts';

/** What a press becomes when it turns out to be more than that. Either `end` or `cancel` follows `begin`. */
export interface Gesture {
  /**
   * So long a finger rests before this begins, in milliseconds; one that moves earlier scrolls. Without it, as for
   * handles, it begins with the first movement. A mouse need never rest.
   */
  readonly rest?: number | undefined;
  /** Of the mouse meanwhile, as style sheets name it. */
  readonly cursor?: string | undefined;
  /** It is a way of scrolling: held at an edge, nothing scrolls besides. */
  readonly isScrolling?: boolean | undefined;
  /** Held at an edge it scrolls up and down, but not sideways. */
  readonly staysInColumn?: boolean | undefined;
  begin(): void;
  /** Not called as long as a finger only trembles. */
  move(point: Point): void;
  /** Let go. */
  end(): void;
  /** Called off: nothing may be left of it. */
  cancel(): void;
}

interface PressInput {
  readonly gesture: Gesture;
  readonly start: Point;
  readonly isMouse: boolean;
  readonly clock: Clock;
  readonly onBegin: () => void;
}

/** One finger, or the mouse, from its press until it lets go or is called off. */
export class Press {
  hasBegun = false;
  isOver = false;
  private hasMoved = false;
  private readonly stopResting: Cancel;

  constructor(private readonly input: PressInput) {
    const { gesture, isMouse, clock } = input;
    const hasToRest = !isMouse && gesture.rest !== undefined;
    this.stopResting = hasToRest ? clock.after(gesture.rest, () => this.begin()) : () => {};
  }

  moveTo(point: Point): void {
    if (this.isOver) return;
    const { gesture, start, isMouse } = this.input;
    const [x, y] = [point.left - start.left, point.top - start.top];
    const isHandle = gesture.rest === undefined;
    this.hasMoved ||= isHandle ? Math.hypot(x, y) >= 1 : !isOnlyPress(x, y);
    if (!this.hasMoved) return;
    if (!this.hasBegun) {
      if (!isMouse && !isHandle) {
        this.cancel();
        return;
      }
      this.begin();
    }
    gesture.move(point);
  }

  letGo(): void {
    if (this.finish()) this.input.gesture.end();
  }

  cancel(): void {
    if (this.finish()) this.input.gesture.cancel();
  }

  private begin(): void {
    this.hasBegun = true;
    this.input.onBegin();
    this.input.gesture.begin();
  }

  /** Whether there is something to finish. */
  private finish(): boolean {
    const isRunning = this.hasBegun && !this.isOver;
    this.isOver = true;
    this.stopResting();
    return isRunning;
  }
}
