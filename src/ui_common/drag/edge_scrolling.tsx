import type { Point } from '../menus/menu_place.ts';
import { edgeSpeed } from './edge_speed.ts';
import { elementAt } from './under_pointer.tsx';

/** Scrolls the lists under the pointer while that is held near one of their edges. */
export class EdgeScrolling {
  private point: Point;
  private under: Element | null = null;
  private scrollers: readonly HTMLElement[] = [];
  private frame = 0;

  constructor(
    private readonly pickedUpAt: Point,
    private readonly onScrolled: () => void,
    private readonly staysInColumn = false,
  ) {
    this.point = pickedUpAt;
  }

  moveTo(point: Point): void {
    this.point = point;
    this.look();
    if (this.frame === 0) this.frame = requestAnimationFrame(time => this.scroll(time, time));
  }

  stop(): void {
    cancelAnimationFrame(this.frame);
  }

  /**
   * Finds the lists under the pointer. Once that is past their edge, over something that does not scroll, they go on.
   */
  private look(): void {
    const under = elementAt(this.point);
    if (under === this.under) return;
    this.under = under;
    const found = scrollersAround(under);
    if (found.length > 0) this.scrollers = found;
  }

  private scroll(before: number, now: number): void {
    const { left, top } = this.point;
    // A frame that took long counts as a short one, so that nothing leaps.
    const seconds = Math.min(now - before, 50) / 1000;
    let isNearEdge = false;
    let isMoved = false;
    for (const scroller of this.scrollers) {
      const { x, y } = boxOf(scroller);
      const speedX = this.staysInColumn ? 0 : edgeSpeed(left, this.pickedUpAt.left, x);
      const speedY = edgeSpeed(top, this.pickedUpAt.top, y);
      if (speedX === 0 && speedY === 0) continue;
      isNearEdge = true;
      isMoved = hasScrolled(scroller, { left: speedX * seconds, top: speedY * seconds }) || isMoved;
    }
    if (isMoved) this.onScrolled();
    this.frame = isNearEdge ? requestAnimationFrame(time => this.scroll(now, time)) : 0;
  }
}

/** Scrolls the list at a point that is near its edge by so many pixels. False when nothing scrolled. */
export function scrollNearEdge(point: Point, by: Point): boolean {
  return scrollersAround(elementAt(point)).some(scroller => {
    const { x, y } = boxOf(scroller);
    const isNearEdge =
      edgeSpeed(point.left, point.left - by.left, x) * by.left > 0 ||
      edgeSpeed(point.top, point.top - by.top, y) * by.top > 0;
    return isNearEdge && hasScrolled(scroller, by);
  });
}

function hasScrolled(scroller: HTMLElement, by: Point): boolean {
  const { scrollLeft, scrollTop } = scroller;
  scroller.scrollBy({ ...by, behavior: 'instant' });
  return scroller.scrollLeft !== scrollLeft || scroller.scrollTop !== scrollTop;
}

function scrollersAround(element: Element | null): readonly HTMLElement[] {
  const scrollers: HTMLElement[] = [];
  for (let around = element; around; around = around.parentElement) {
    // Elements of an icon: nothing scrolls in them.
    if (!(around instanceof HTMLElement)) continue;
    const { overflowX, overflowY } = getComputedStyle(around);
    const isHigher = around.scrollHeight > around.clientHeight && /auto|scroll/.test(overflowY);
    const isWider = around.scrollWidth > around.clientWidth && /auto|scroll/.test(overflowX);
    if (isHigher || isWider) scrollers.push(around);
  }
  return scrollers;
}

function boxOf(scroller: HTMLElement) {
  const { left, top } = scroller.getBoundingClientRect();
  const { clientWidth, clientHeight } = scroller;
  return {
    x: { start: left, end: left + clientWidth },
    y: { start: top, end: top + clientHeight },
  };
}
