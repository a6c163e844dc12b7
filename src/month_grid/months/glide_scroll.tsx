import type { Cancel } from '../../base/time/clock.ts';

/** Scrolls evenly to a place, or goes there at once when less motion is asked for. */
export function glideScroll(
  element: HTMLElement,
  target: number,
  duration: number,
  arrived: () => void,
  side: 'scrollTop' | 'scrollLeft' = 'scrollTop',
): Cancel {
  if (matchMedia('(prefers-reduced-motion: reduce)').matches) {
    element[side] = target;
    arrived();
    return () => {};
  }
  const start = element[side];
  // Moves nothing by itself; it only tells how far along the way the list should be.
  const clock = element.animate([], { duration, easing: 'cubic-bezier(0, 0, 0.58, 1)' });
  let frame = requestAnimationFrame(function move() {
    const progress = clock.effect?.getComputedTiming().progress ?? 1;
    element[side] = start + (target - start) * progress;
    if (clock.playState === 'finished') arrived();
    else frame = requestAnimationFrame(move);
  });
  return () => {
    cancelAnimationFrame(frame);
    clock.cancel();
  };
}
