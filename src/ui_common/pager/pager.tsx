import { type ReactNode, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { whenIdle } from '../scroll/when_idle.tsx';
import styles from './pager.module.css';
import { WheelSteps } from './wheel_steps.ts';

interface PagerProps {
  /** The page that is shown, counted from 0. */
  readonly index: number;
  readonly onIndexChange: (index: number) => void;
  readonly count: number;
  readonly page: (index: number) => ReactNode;
  /** Tells which page is in view while the pages move. Between two of them the place has a fraction. */
  readonly onMove?: (place: number) => void;
}

/** How many pages lie side by side at most: a million pixels away the browser draws no straight lines any more. */
const windowSize = 200;

/** Pages side by side, to be swiped or turned with the wheel. Only the neighbours of the shown one are drawn. */
export function Pager({ index, onIndexChange, page, count, onMove }: PagerProps) {
  const view = useRef<HTMLDivElement>(null);
  const shown = useRef<HTMLDivElement>(null);
  /** The page in view, or the one that glides in. */
  const place = useRef<number>(null);
  /** What moves the pages. Null: only the browser, such as to fit another width, and they are put back. */
  const mover = useRef<'hand' | 'glide' | null>(null);
  /** The width to which the pages were fitted last. */
  const fittedWidth = useRef(0);
  const [wheel] = useState(() => new WheelSteps());

  const [first, setFirst] = useState(() => firstAround(index, count));
  const last = Math.min(first + windowSize, count) - 1;
  if (index < first || index > last) setFirst(firstAround(index, count));

  useLayoutEffect(() => {
    const previous = place.current;
    place.current = index;
    // A page that was moved by hand is there already.
    if (previous === null || previous === index || !view.current || !shown.current) return;
    if (Math.abs(index - previous) > 1) return stand(view.current, shown.current);
    const { distance, width } = placeOf(shown.current, view.current);
    const left = view.current.scrollLeft + distance;
    // The page that leaves loses the focus in any case. Later, that would end the glide.
    view.current.querySelector<HTMLElement>('[inert] :focus')?.blur();
    mover.current = 'glide';
    // The glide is no longer than one page: only the neighbours of the shown page are drawn.
    const start = left - Math.sign(distance) * Math.min(Math.abs(distance), width);
    view.current.scrollTo({ left: start, behavior: 'instant' });
    view.current.scrollTo({ left });
  }, [index]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: among other pages it has another place.
  useLayoutEffect(() => {
    if (view.current && shown.current) stand(view.current, shown.current);
  }, [first]);

  useLayoutEffect(() => {
    const element = view.current;
    if (!element) return;
    const observer = new ResizeObserver(() => {
      if (element.clientWidth === fittedWidth.current) return;
      fittedWidth.current = element.clientWidth;
      mover.current = null;
      if (shown.current) stand(element, shown.current);
    });
    observer.observe(element);
    return () => observer.disconnect();
  }, []);

  function follow(): void {
    if (!view.current || !shown.current) return;
    const { distance, width } = placeOf(shown.current, view.current);
    // A hidden view has no size, and the pages are fitted to another width in a moment.
    if (width === 0 || view.current.clientWidth !== fittedWidth.current) return;
    if (mover.current === 'hand') {
      const passed = Math.round(distance / width);
      place.current = index - passed;
      if (passed !== 0) onIndexChange(index - passed);
    } else if (mover.current === null) {
      stand(view.current, shown.current);
    } else if (Math.abs(distance) < 1) {
      rest();
    }
    onMove?.(index - distance / width);
  }

  /**
   * Ends a movement. Only now other pages may be laid side by side: a movement would go on among them to a wrong one.
   */
  function rest(): void {
    mover.current = null;
    const next = firstAround(index, count);
    if (Math.abs(next - first) > windowSize / 4) setFirst(next);
  }

  function takeHold(): void {
    mover.current = 'hand';
  }

  const turn = useEffectEvent((event: WheelEvent) => {
    const isSideways = event.shiftKey || Math.abs(event.deltaX) > Math.abs(event.deltaY);
    if (isSideways) takeHold();
    if (isSideways || event.ctrlKey || scrollingPageOf(event.target as Element)) return;
    // Otherwise the browser would bring back the page at which the wheel began to turn.
    event.preventDefault();
    const next = index + wheel.turn(event.deltaY, event.timeStamp);
    if (next !== index && next >= 0 && next < count) onIndexChange(next);
  });
  useEffect(() => {
    const listening = new AbortController();
    view.current?.addEventListener('wheel', turn, { passive: false, signal: listening.signal });
    return () => listening.abort();
  }, []);

  // The neighbours are drawn a little later, since nobody sees them yet.
  const [reach, setReach] = useState(0);
  useEffect(() => whenIdle(() => setReach(1)), []);

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys are those of what is on the pages.
    <div
      ref={view}
      className={styles.pager}
      onScroll={follow}
      onScrollEnd={() => {
        follow();
        if (mover.current === 'hand') rest();
      }}
      onTouchStart={takeHold}
      // The browser may report the end of the last swipe after the next one has begun.
      onTouchMove={takeHold}
      onKeyDown={({ key, defaultPrevented }) => {
        if ((key === 'ArrowLeft' || key === 'ArrowRight') && !defaultPrevented) takeHold();
      }}
    >
      {/* Each page has its place: some browsers remember which one was shown by the number of those before it. */}
      {Array.from({ length: last - first + 1 }, (_, place) => first + place).map(at => (
        <div key={at} ref={at === index ? shown : null} inert={at !== index} className={styles.page}>
          {Math.abs(at - index) <= reach && page(at)}
        </div>
      ))}
    </div>
  );
}

function firstAround(index: number, count: number): number {
  return Math.max(0, Math.min(index - windowSize / 2, count - windowSize));
}

/** Shows a page at once, however far away it is. */
function stand(view: Element, page: Element): void {
  const { distance } = placeOf(page, view);
  // `scrollBy` would only go as far as the next page.
  if (Math.abs(distance) >= 1) view.scrollTo({ left: view.scrollLeft + distance, behavior: 'instant' });
}

/** How far a page lies to the right of where it is seen. */
function placeOf(page: Element, view: Element): { distance: number; width: number } {
  const { left, width } = page.getBoundingClientRect();
  return { distance: left - view.getBoundingClientRect().left, width };
}

/** The element around this one that scrolls up and down, and so has the wheel. Null: there is none. */
export function scrollingPageOf(element: Element): Element | null {
  for (let parent: Element | null = element; parent; parent = parent.parentElement) {
    const canScroll = parent.scrollHeight > parent.clientHeight;
    if (canScroll && /auto|scroll/.test(getComputedStyle(parent).overflowY)) return parent;
  }
  return null;
}
