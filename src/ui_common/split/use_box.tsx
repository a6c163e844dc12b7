import { type RefCallback, useCallback, useState } from 'react';

/** Gives the place and size of an element in the window, and the `ref` for that element. */
export function useBox(): [DOMRectReadOnly, RefCallback<HTMLElement>] {
  const [box, setBox] = useState(() => new DOMRectReadOnly(0, 0, window.innerWidth, window.innerHeight));
  const measure = useCallback((element: HTMLElement) => {
    // Measured once before the first paint, so that nothing jumps.
    setBox(element.getBoundingClientRect());
    const observer = new ResizeObserver(() => setBox(element.getBoundingClientRect()));
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  return [box, measure];
}
