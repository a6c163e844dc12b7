import { type RefObject, useEffect, useRef } from 'react';
import { useGestures } from '../drag/use_gestures.tsx';
import { glideScroll } from '../scroll/glide_scroll.tsx';

/** Milliseconds after its last step in which a wheel still turns in the same go. */
const pause = 300;

/**
 * Lets an ordinary mouse scroll a row sideways, which it cannot do by itself: it drags the row, or turns it with its
 * wheel.
 */
export function useRowByMouse(row: RefObject<HTMLElement | null>): void {
  // Whether the wheel is meant for the row. A page that is scrolled moves rows below a resting mouse, whose wheel is
  // still meant for the page.
  const isMeant = useRef(false);

  useGestures(
    row,
    press => {
      const { current: element } = row;
      if (!element || element.scrollWidth <= element.clientWidth) return null;
      const { scrollLeft } = element;
      return {
        rest: 0,
        cursor: 'grabbing',
        isScrolling: true,
        begin() {},
        move({ left }) {
          element.scrollLeft = scrollLeft + press.clientX - left;
        },
        end() {
          isMeant.current = true;
        },
        cancel() {},
      };
    },
    true,
  );

  useEffect(() => {
    const { current: element } = row;
    if (!element) return;
    const listening = new AbortController();
    const { signal } = listening;
    let target = 0;
    let turnedAt = Number.NEGATIVE_INFINITY;
    let stop = () => {};
    const turn = (event: WheelEvent) => {
      if (!isMeant.current || event.shiftKey || event.ctrlKey || !isNotch(event)) return;
      const goesOn = event.timeStamp - turnedAt < pause;
      const start = goesOn ? target : element.scrollLeft;
      const end = element.scrollWidth - element.clientWidth;
      target = Math.min(Math.max(start + event.deltaY, 0), end);
      // At the end of the row the page has the wheel again, but not before the wheel has rested.
      if (target === start && !goesOn) return;
      event.preventDefault();
      event.stopPropagation();
      turnedAt = event.timeStamp;
      stop();
      stop = glideScroll(element, target, 120, () => {}, 'scrollLeft');
    };
    element.addEventListener('wheel', turn, { passive: false, signal });
    const note = ({ type }: Event) => {
      isMeant.current = type === 'pointermove';
    };
    element.addEventListener('pointermove', note, { signal });
    element.addEventListener('pointerleave', note, { signal });
    return () => {
      listening.abort();
      stop();
    };
  }, [row]);
}

/** Whether this is a wheel that only turns up and down. A touchpad has the other direction, too. */
function isNotch(event: WheelEvent): boolean {
  return event.deltaX === 0 && 'wheelDeltaY' in event && Number(event.wheelDeltaY) % 120 === 0;
}
