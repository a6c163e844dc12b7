import type { Cancel, Clock } from '../../base/time/clock.ts';
import type { Point } from '../menus/menu_place.ts';
import { holdsStill } from './is_only_press.ts';

/** What becomes of a press that is no click or tap, such as a drag. Either `end` or `cancel` follows `begin`. */
export interface Gesture {
  /**
   * Milliseconds that a finger rests before the gesture begins; one that moves earlier scrolls. Without it, as for
   * handles, the gesture begins with the first movement. A mouse need not rest.
   */
  readonly rest?: number | undefined;
  /** Milliseconds after which a finger may already begin by moving. One that lets go before `rest` has only tapped. */
  readonly readyAfter?: number | undefined;
  /** Whether a mouse has to rest, too, because a movement at once is meant for what lies there. */
  readonly mouseRests?: boolean | undefined;
  /** Calls the gesture off, whoever holds it. */
  readonly callOff?: AbortSignal | undefined;
  /** The look of the mouse pointer during the gesture, as style sheets name it. */
  readonly cursor?: string | undefined;
  /** Whether the gesture is a way of scrolling. Then nothing else scrolls when the pointer is held at an edge. */
  readonly isScrolling?: boolean | undefined;
  /** Whether a pointer that is held at an edge scrolls only up and down, not sideways. */
  readonly staysInColumn?: boolean | undefined;
  begin(): void;
  /** Called for each movement, but not as long as a finger only trembles. */
  move(point: Point): void;
  /** Called when the pointer lets go. */
  end(): void;
  /** Called when the gesture is called off: nothing may be left of it. */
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
export class PointerPress {
  hasBegun = false;
  isOver = false;
  private hasMoved = false;
  /** Whether the next movement belongs to the gesture. Before that, a movement calls it off. */
  private isReady = false;
  private readonly timers: readonly Cancel[] = [];

  constructor(private readonly input: PressInput) {
    const { gesture, isMouse, clock } = input;
    const { rest, readyAfter = rest, mouseRests = false } = gesture;
    const getReady = () => {
      this.isReady = true;
    };
    if (rest === undefined || readyAfter === undefined || (isMouse && !mouseRests)) {
      getReady();
      return;
    }
    this.timers = [clock.after(readyAfter, getReady), clock.after(rest, () => this.begin())];
  }

  moveTo(point: Point): void {
    if (this.isOver) return;
    const { gesture, start, isMouse } = this.input;
    const [x, y] = [point.left - start.left, point.top - start.top];
    const isHandle = gesture.rest === undefined;
    this.hasMoved ||= isHandle ? Math.hypot(x, y) >= 1 : !holdsStill(x, y, isMouse);
    if (!this.hasMoved) return;
    if (!this.hasBegun) {
      if (!this.isReady) {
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
    this.stopResting();
    this.input.onBegin();
    this.input.gesture.begin();
  }

  /** Ends the press. True when a gesture had begun, which has to end as well. */
  private finish(): boolean {
    const isRunning = this.hasBegun && !this.isOver;
    this.isOver = true;
    this.stopResting();
    return isRunning;
  }

  private stopResting(): void {
    for (const stop of this.timers) stop();
  }
}
