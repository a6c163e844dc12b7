import { type RefCallback, useCallback, useLayoutEffect, useRef } from 'react';

/** Whoever is within so many pixels of the end looks at the end. */
const near = 24;
/** Pixels of the earlier content that stay in sight when a card comes that is higher than the list. */
const context = 72;

/**
 * Keeps the end of a growing list in sight, unless somebody has scrolled up to read. Another `question` leads back
 * there. The list has a single child, which holds all that is in it.
 */
export function useEndInSight(question: unknown): RefCallback<HTMLElement> {
  const goToEnd = useRef(() => {});
  const watch = useCallback((list: HTMLElement) => {
    const content = list.firstElementChild;
    let isAtEnd = true;
    let lastTop = 0;
    let lastHeight = Number.POSITIVE_INFINITY;
    const follow = () => {
      const end = list.scrollHeight - list.clientHeight;
      if (isAtEnd) {
        list.scrollTop = Math.min(end, lastHeight - context);
        isAtEnd = end - list.scrollTop < near;
      }
      lastHeight = content?.clientHeight ?? 0;
    };
    goToEnd.current = () => {
      isAtEnd = true;
      lastHeight = Number.POSITIVE_INFINITY;
      follow();
    };
    const scrolled = () => {
      const isNear = list.scrollHeight - list.clientHeight - list.scrollTop < near;
      // The list may have grown since: only a move upwards leads away from the end.
      isAtEnd = isNear || (isAtEnd && list.scrollTop >= lastTop);
      lastTop = list.scrollTop;
    };
    const observer = new ResizeObserver(follow);
    observer.observe(list);
    if (content) observer.observe(content);
    list.addEventListener('scroll', scrolled, { passive: true });
    return () => {
      observer.disconnect();
      list.removeEventListener('scroll', scrolled);
    };
  }, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it says when.
  useLayoutEffect(() => goToEnd.current(), [question]);
  return watch;
}
