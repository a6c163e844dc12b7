import { isOnlyPress } from '../drag/is_only_press.ts';
import type { Point } from '../menus/menu_place.ts';

export interface SwipeCellSize {
  readonly width: number;
  /** How wide the actions are that lie behind each edge. */
  readonly startActions: number;
  readonly endActions: number;
}

/** A row that is swiped over this share of its width does the first thing at once. */
const fullSwipe = 0.75;
/** Milliseconds after which a finger that moves picks the row up instead. */
const restMilliseconds = 400;

/** How far a finger has moved a row aside. To the left is negative and shows what lies at the end. */
export class SwipeGesture {
  offset = 0;
  private press: { readonly at: Point; readonly time: number; readonly from: number } | null = null;
  /** Whether the row follows the finger. */
  isSwiping = false;

  begin(at: Point, time: number): void {
    this.press = { at, time, from: this.offset };
    this.isSwiping = false;
  }

  /** Moves the row with the finger. True once the row follows it. */
  moveTo({ left, top }: Point, time: number, { width, startActions, endActions }: SwipeCellSize): boolean {
    const { press } = this;
    if (!press) return false;
    const distance = left - press.at.left;
    if (!this.isSwiping) {
      if (isOnlyPress(distance, top - press.at.top)) return false;
      if (time - press.time > restMilliseconds || Math.abs(distance) < 1.5 * Math.abs(top - press.at.top)) {
        this.press = null;
        return false;
      }
      this.isSwiping = true;
    }
    const offset = press.from + distance;
    this.offset = Math.min(startActions && width, Math.max(endActions && -width, offset));
    return true;
  }

  /**
   * Lets the row come to rest where its actions are seen, or closes it. True when it was swiped all the way to the
   * left.
   */
  end({ width, startActions, endActions }: SwipeCellSize): boolean {
    const wasSwiping = this.press !== null && this.isSwiping;
    this.press = null;
    this.isSwiping = false;
    if (!wasSwiping) return false;
    const isFull = this.offset < -fullSwipe * width;
    if (isFull) this.offset = 0;
    else if (this.offset > startActions / 2) this.offset = startActions;
    else this.offset = this.offset < -endActions / 2 ? -endActions : 0;
    return isFull;
  }

  close(): void {
    this.press = null;
    this.offset = 0;
  }
}
