import { type RefCallback, useCallback, useState } from 'react';

interface Room {
  readonly width: number;
  readonly height: number;
}

/**
 * Gives the room that an element has within itself, also where it is shown smaller, and the `ref` for that element.
 * There is no room until the element is there, but it is known before the first paint.
 */
export function useRoom(): [Room, RefCallback<HTMLElement>] {
  const [room, setRoom] = useState<Room>({ width: 0, height: 0 });
  const measure = useCallback((element: HTMLElement) => {
    const read = () => {
      const { clientWidth: width, clientHeight: height } = element;
      setRoom(last => (last.width === width && last.height === height ? last : { width, height }));
    };
    read();
    // The observer of the element's own window: the app's stands still while it is minimised.
    const { ResizeObserver } = element.ownerDocument.defaultView ?? window;
    const observer = new ResizeObserver(read);
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  return [room, measure];
}
