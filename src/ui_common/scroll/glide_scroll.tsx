import type { Cancel } from '../../base/time/clock.ts';

/** Scrolls evenly to a place, or goes there at once when less motion is asked for. */
export function glideScroll(
  element: HTMLElement,
  target: number,
  duration: number,
  arrived: () => void,
  side: 'scrollTop' | 'scrollLeft' = 'scrollTop',
): Cancel {
  const start = element[side];
  const move = (progress: number) => {
    element[side] = start + (target - start) * progress;
  };
  return glide(element, duration, move, arrived);
}

/** Moves anything else evenly: `move` is told the share of the way, up to 1. */
export function glide(
  element: HTMLElement,
  duration: number,
  move: (progress: number) => void,
  arrived: () => void = () => {},
): Cancel {
  const page = element.ownerDocument.defaultView ?? window;
  if (page.matchMedia('(prefers-reduced-motion: reduce)').matches) {
    move(1);
    arrived();
    return () => {};
  }
  // This animation moves nothing by itself; it only tells how far along the way everything should be.
  const clock = element.animate([], { duration, easing: 'cubic-bezier(0, 0, 0.58, 1)' });
  let frame = page.requestAnimationFrame(function step() {
    move(clock.effect?.getComputedTiming().progress ?? 1);
    if (clock.playState === 'finished') arrived();
    else frame = page.requestAnimationFrame(step);
  });
  return () => {
    page.cancelAnimationFrame(frame);
    clock.cancel();
  };
}
