import { type RefCallback, useCallback, useState } from 'react';

interface Room {
  readonly width: number;
  readonly height: number;
}

/**
 * How much room an element has within itself, also where it is shown smaller; its `ref` is the second. Nothing until it
 * is there, but known before the first paint.
 */
export function useRoom(): [Room, RefCallback<HTMLElement>] {
  const [room, setRoom] = useState<Room>({ width: 0, height: 0 });
  const measure = useCallback((element: HTMLElement) => {
    const read = () => {
      const { clientWidth: width, clientHeight: height } = element;
      setRoom(last => (last.width === width && last.height === height ? last : { width, height }));
    };
    read();
    // That of its own window: the app's stands still while it is minimised.
    const { ResizeObserver } = element.ownerDocument.defaultView ?? window;
    const observer = new ResizeObserver(read);
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  return [room, measure];
}
