import { type RefObject, useCallback, useEffect, useRef } from 'react';
import type { Cancel } from '../../base/time/clock.ts';
import { isOnlyPress } from '../../ui_common/drag/is_only_press.ts';
import { glide } from '../../ui_common/scroll/glide_scroll.tsx';
import type { AlmanacHomePageState } from './almanac_home_page.ts';

interface Moment {
  readonly y: number;
  readonly time: number;
}

/**
 * Lets the month be pulled taller and pushed back. The result makes it glide to a height, given as `headerExtension`.
 */
export function useMonthPull(
  area: RefObject<HTMLElement | null>,
  page: AlmanacHomePageState,
): (extension: number) => void {
  const stopGliding = useRef<Cancel>(() => {});
  const glideTo = useCallback(
    (target: number) => {
      const start = page.headerExtension;
      stopGliding.current();
      if (!area.current || Math.abs(target - start) < 1) page.pullTo(target);
      else {
        const move = (progress: number) => page.pullTo(start + (target - start) * progress);
        stopGliding.current = glide(area.current, 250, move);
      }
    },
    [area, page],
  );

  useEffect(() => {
    const element = area.current;
    if (!element) return;
    const listening = new AbortController();
    let following: AbortController | null = null;

    const follow = (down: PointerEvent) => {
      if (!down.isPrimary || down.button !== 0 || !page.isAtTop || page.maxExtension === 0) return;
      stopGliding.current();
      const start = page.headerExtension;
      const pull = new AbortController();
      following = pull;
      let hasBegun = false;
      let moments: readonly Moment[] = [];
      const letGo = () => {
        pull.abort();
        if (page.headerExtension === 0 || page.headerExtension === page.maxExtension) return;
        glideTo(page.restingExtension(velocityOf(moments)));
      };
      const move = ({ pointerId, clientX, clientY, timeStamp, buttons }: PointerEvent) => {
        if (pointerId !== down.pointerId) return;
        if (buttons === 0) return letGo();
        const [x, y] = [clientX - down.clientX, clientY - down.clientY];
        // An item is being dragged, or a day is held.
        if (page.hands.isBusy.value) return pull.abort();
        if (!hasBegun) {
          if (isOnlyPress(x, y)) return;
          // A finger that moves sideways turns to another month; upwards it scrolls, unless there is something to push
          // back.
          if (Math.abs(x) > Math.abs(y) || (y < 0 && start === 0)) return pull.abort();
          hasBegun = true;
          element.setPointerCapture(pointerId);
        }
        moments = [...moments.filter(({ time }) => timeStamp - time < 100), { y, time: timeStamp }];
        page.pullTo(start + y);
      };
      const options = { signal: pull.signal };
      window.addEventListener('pointermove', move, options);
      window.addEventListener('pointerup', letGo, options);
      window.addEventListener('pointercancel', letGo, options);
    };

    element.addEventListener('pointerdown', follow, { signal: listening.signal });
    return () => {
      listening.abort();
      following?.abort();
      stopGliding.current();
      // A month that is hidden half way would stay there.
      page.pullTo(page.restingExtension(0));
    };
  }, [area, page, glideTo]);
  return glideTo;
}

/** The speed of the finger, in pixels a second. */
function velocityOf(moments: readonly Moment[]): number {
  const [first, last] = [moments[0], moments.at(-1)];
  return first && last && last.time > first.time ? ((last.y - first.y) / (last.time - first.time)) * 1000 : 0;
}
