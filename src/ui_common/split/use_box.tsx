import { type RefCallback, useCallback, useState } from 'react';

/** Where an element lies in the window and how large it is; its `ref` is the second. */
export function useBox(): [DOMRectReadOnly, RefCallback<HTMLElement>] {
  const [box, setBox] = useState(() => new DOMRectReadOnly(0, 0, window.innerWidth, window.innerHeight));
  const measure = useCallback((element: HTMLElement) => {
    // Once before the first paint, so that nothing jumps.
    setBox(element.getBoundingClientRect());
    const observer = new ResizeObserver(() => setBox(element.getBoundingClientRect()));
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  return [box, measure];
}
