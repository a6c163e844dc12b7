import type { Cancel, Clock } from '../../base/time/clock.ts';
import type { Point } from '../menus/menu_place.ts';
import { holdsStill } from './is_only_press.ts';

/** What a press becomes when it turns out to be more than that. Either `end` or `cancel` follows `begin`. */
export interface Gesture {
  /**
   * So long a finger rests before this begins, in milliseconds; one that moves earlier scrolls. Without it, as for
   * handles, it begins with the first movement. A mouse need not rest.
   */
  readonly rest?: number | undefined;
  /** So long already is enough for a finger that then moves. One that lets go before `rest` has only tapped. */
  readonly readyAfter?: number | undefined;
  /** A mouse has to rest, too: what it does at once is meant for what lies there. */
  readonly mouseRests?: boolean | undefined;
  /** Calls it off, whoever holds it. */
  readonly callOff?: AbortSignal | undefined;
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
  /** The next movement is its own. */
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

  /** Whether there is something to finish. */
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
