import type { Clock } from '../../base/time/clock.ts';
import { isOnlyPress } from '../drag/is_only_press.ts';
import { ViewState } from '../state/view_state.ts';

interface SwipeCardDeckInput {
  readonly clock: Clock;
  readonly startIndex: number;
  readonly onIndexChange: ((index: number) => void) | undefined;
  /** The device asks for less motion. */
  readonly isStill: boolean;
}

/** Back to the middle, or off to the side. */
export type CardMotion = 'return' | 'leave';

export const cardMotionMilliseconds = { return: 280, leave: 220 };

/** Of the width of a card, and in pixels a second: what counts as swiped away. */
const farEnough = 0.28;
const fastEnough = 500;
/** A finger that rests so long before it lifts throws nothing. */
const restMilliseconds = 100;

interface Drag {
  readonly cardWidth: number;
  readonly startX: number;
  x: number;
  time: number;
  velocity: number;
}

/** A stack of cards without an end; the top one is swiped away to either side. */
export class SwipeCardDeckState extends ViewState<SwipeCardDeckInput> {
  index = this.props.startIndex;
  /** How far the top card lies to the right, in widths of a card. */
  offset = 0;
  /** How the top card moves by itself; null while it rests or follows the finger. */
  motion: CardMotion | null = null;
  private drag: Drag | null = null;

  /** No finger lifts from a card that is out of sight. */
  override stop(): void {
    this.drag = null;
    if (!this.motion) this.offset = 0;
  }

  press(x: number, time: number, cardWidth: number): void {
    if (!this.motion) this.drag = { cardWidth, startX: x, x, time, velocity: 0 };
  }

  /** True once the card follows. */
  moveTo(x: number, time: number): boolean {
    const { drag } = this;
    if (!drag || (this.offset === 0 && isOnlyPress(x - drag.startX))) return false;
    drag.velocity = ((x - drag.x) / Math.max(1, time - drag.time)) * 1000;
    drag.x = x;
    drag.time = time;
    this.update(() => {
      this.offset = (x - drag.startX) / drag.cardWidth;
    });
    return true;
  }

  release(time: number): void {
    const { drag, offset } = this;
    this.drag = null;
    if (!drag || offset === 0) return;
    const velocity = time - drag.time < restMilliseconds ? drag.velocity : 0;
    if (offset < -farEnough || velocity < -fastEnough) this.go(1);
    else if (offset > farEnough || velocity > fastEnough) this.go(-1);
    else this.move('return', 0, () => {});
  }

  /** 1 for the next card, -1 for the one before. */
  go(direction: 1 | -1): void {
    if (this.motion) return;
    this.move('leave', -direction * 1.15, () => {
      this.index += direction;
      this.offset = 0;
      this.props.onIndexChange?.(this.index);
    });
  }

  private move(motion: CardMotion, offset: number, arrived: () => void): void {
    const finish = () =>
      this.update(() => {
        this.motion = null;
        arrived();
      });
    this.update(() => {
      this.motion = motion;
      this.offset = offset;
    });
    if (this.props.isStill) finish();
    else this.after(this.props.clock, cardMotionMilliseconds[motion], finish);
  }
}
