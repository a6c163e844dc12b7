import { type RefObject, useLayoutEffect } from 'react';

/**
 * Keeps a list where it was scrolled to, also when it was hidden, or when its window was too high or its content too short
 * for that. The place is in pixels.
 */
export function useKeptPlace(list: RefObject<HTMLElement | null>, place: { current: number }): void {
  useLayoutEffect(() => {
    const element = list.current;
    if (!element) return;
    let [height, end, top] = [0, 0, 0];
    const fit = () => {
      if (element.clientHeight === 0) return;
      if (place.current > end + 1) element.scrollTop = place.current;
      height = element.clientHeight;
      end = element.scrollHeight - height;
      top = element.scrollTop;
      // Only a list that is not at its end has had room for the place.
      if (top < end - 1) place.current = top;
    };
    const remember = () => {
      const hasMoved = Math.abs(element.scrollTop - top) >= 1;
      // In another size, the browser has moved the list.
      if (!hasMoved || element.clientHeight !== height) return;
      top = element.scrollTop;
      place.current = top;
    };
    const observer = new ResizeObserver(fit);
    observer.observe(element);
    if (element.firstElementChild) observer.observe(element.firstElementChild);
    element.addEventListener('scroll', remember, { passive: true });
    return () => {
      observer.disconnect();
      element.removeEventListener('scroll', remember);
    };
  }, [list, place]);
}
