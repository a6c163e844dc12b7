import { type ReactNode, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { whenIdle } from '../scroll/when_idle.tsx';
import styles from './pager.module.css';
import { WheelSteps } from './wheel_steps.ts';

interface PagerProps {
  /** Of the page that is shown, from 0. */
  readonly index: number;
  readonly onIndexChange: (index: number) => void;
  readonly count: number;
  readonly page: (index: number) => ReactNode;
  /** Between two pages the place has a fraction. */
  readonly onMove?: (place: number) => void;
}

/** So many pages lie side by side: a million pixels away the browser draws no straight lines any more. */
const windowSize = 200;

/** Pages side by side, to be swiped or turned with the wheel. Only the neighbours of the shown one are drawn. */
export function Pager({ index, onIndexChange, page, count, onMove }: PagerProps) {
  const view = useRef<HTMLDivElement>(null);
  const shown = useRef<HTMLDivElement>(null);
  /** The page in view, or the one that glides in. */
  const place = useRef<number>(null);
  /** Null: if it moves, the browser has moved it, such as to fit another width. */
  const mover = useRef<'hand' | 'glide' | null>(null);
  /** To which it was fitted. */
  const fittedWidth = useRef(0);
  const [wheel] = useState(() => new WheelSteps());

  const [first, setFirst] = useState(() => firstAround(index, count));
  const last = Math.min(first + windowSize, count) - 1;
  if (index < first || index > last) setFirst(firstAround(index, count));

  useLayoutEffect(() => {
    const previous = place.current;
    place.current = index;
    // By hand it has come there already.
    if (previous === null || previous === index || !view.current || !shown.current) return;
    if (Math.abs(index - previous) > 1) return stand(view.current, shown.current);
    const { distance, width } = placeOf(shown.current, view.current);
    const left = view.current.scrollLeft + distance;
    // The page that leaves loses the focus in any case. Later, that would end the glide.
    view.current.querySelector<HTMLElement>('[inert] :focus')?.blur();
    mover.current = 'glide';
    // Its neighbour is the furthest that is drawn.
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
    // Hidden, it has no size. Another one it is fitted to in a moment.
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

  /** Only now other pages may come: whatever moves meanwhile would go on to another one. */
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
    // Else the browser would bring back the page at which the wheel began to turn.
    event.preventDefault();
    const next = index + wheel.turn(event.deltaY, event.timeStamp);
    if (next !== index && next >= 0 && next < count) onIndexChange(next);
  });
  useEffect(() => {
    const listening = new AbortController();
    view.current?.addEventListener('wheel', turn, { passive: false, signal: listening.signal });
    return () => listening.abort();
  }, []);

  // Nobody sees its neighbours yet.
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
      // The end of the last swipe may be told after the next one has begun.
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

/** At once, however far it is. */
function stand(view: Element, page: Element): void {
  const { distance } = placeOf(page, view);
  // By so much it would only go as far as the next page.
  if (Math.abs(distance) >= 1) view.scrollTo({ left: view.scrollLeft + distance, behavior: 'instant' });
}

/** How far a page lies to the right of where it is seen. */
function placeOf(page: Element, view: Element): { distance: number; width: number } {
  const { left, width } = page.getBoundingClientRect();
  return { distance: left - view.getBoundingClientRect().left, width };
}

/** What moves up and down with an element, if it has to. There it has the wheel. */
export function scrollingPageOf(element: Element): Element | null {
  for (let parent: Element | null = element; parent; parent = parent.parentElement) {
    const canScroll = parent.scrollHeight > parent.clientHeight;
    if (canScroll && /auto|scroll/.test(getComputedStyle(parent).overflowY)) return parent;
  }
  return null;
}
