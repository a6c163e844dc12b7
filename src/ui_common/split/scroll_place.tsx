import { type RefCallback, useCallback, useRef } from 'react';

/**
 * For a list whose rows are as high as a part of it, such as six weeks or one month. When its height changes, also
 * while it is hidden, the same rows stay in view.
 */
export function useScrollPlace<List extends HTMLElement>(): RefCallback<List> {
  /** In heights of the list. */
  const place = useRef(0);
  return useCallback((list: List) => {
    let height = list.clientHeight;
    list.scrollTop = place.current * height;
    const observer = new ResizeObserver(() => {
      if (list.clientHeight === height) return;
      height = list.clientHeight;
      list.scrollTop = place.current * height;
    });
    const remember = () => {
      // A list that was just resized is scrolled by the browser, too.
      if (height > 0 && list.clientHeight === height) place.current = list.scrollTop / height;
    };
    observer.observe(list);
    list.addEventListener('scroll', remember);
    return () => {
      observer.disconnect();
      list.removeEventListener('scroll', remember);
    };
  }, []);
}
