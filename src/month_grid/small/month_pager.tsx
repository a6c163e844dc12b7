import { type ReactNode, useLayoutEffect, useRef, useState, type WheelEvent } from 'react';
import { monthCount } from '../month_geometry.ts';
import styles from './month_pager.module.css';
import { WheelSteps } from './wheel_steps.ts';

interface MonthPagerProps {
  /** Of the month that is shown, since January 1900. */
  readonly index: number;
  readonly onIndexChanged: (index: number) => void;
  readonly page: (index: number) => ReactNode;
}

/** Months side by side, to be swiped or turned with the wheel. Only the neighbours of the shown one are drawn. */
export function MonthPager({ index, onIndexChanged, page }: MonthPagerProps) {
  const view = useRef<HTMLDivElement>(null);
  const shown = useRef<HTMLDivElement>(null);
  /** The month that is in view, or glides there. */
  const place = useRef<number>(null);
  const isGliding = useRef(false);
  const [wheel] = useState(() => new WheelSteps());

  useLayoutEffect(() => {
    const previous = place.current;
    place.current = index;
    if (previous === index || !view.current || !shown.current) return;
    const { distance, width } = placeOf(shown.current, view.current);
    const left = view.current.scrollLeft + distance;
    const isNext = previous !== null && Math.abs(index - previous) === 1;
    // What lies further away than the neighbour is not drawn.
    const start = isNext ? left - Math.sign(distance) * Math.min(Math.abs(distance), width) : left;
    view.current.scrollTo({ left: start, behavior: 'instant' });
    if (!isNext) return;
    isGliding.current = true;
    view.current.scrollTo({ left });
  }, [index]);

  function follow(): void {
    if (!view.current || !shown.current) return;
    const { distance, width } = placeOf(shown.current, view.current);
    const passed = width > 0 ? Math.round(distance / width) : 0;
    if (passed === 0) return;
    place.current = index - passed;
    onIndexChanged(index - passed);
  }

  function turn(event: WheelEvent<HTMLElement>): void {
    if (Math.abs(event.deltaY) <= Math.abs(event.deltaX) || event.shiftKey || event.ctrlKey) return;
    if (isInScrollingPage(event.currentTarget)) return;
    const next = index + wheel.turn(event.deltaY, event.timeStamp);
    if (next !== index && next >= 0 && next < monthCount) onIndexChanged(next);
  }

  const first = Math.max(index - 1, 0);
  const last = Math.min(index + 1, monthCount - 1);
  return (
    <div
      ref={view}
      className={styles.pager}
      onScroll={() => {
        if (!isGliding.current) follow();
      }}
      onScrollEnd={() => {
        isGliding.current = false;
        follow();
      }}
      onWheel={turn}
    >
      {/* Each month has its place, so that nothing moves when others come and go. */}
      <div className={styles.earlier} style={{ flexBasis: `${first * 100}%` }} />
      {Array.from({ length: last - first + 1 }, (_, place) => first + place).map(month => (
        <div key={month} ref={month === index ? shown : null} inert={month !== index} className={styles.page}>
          {page(month)}
        </div>
      ))}
    </div>
  );
}

/** How far a page lies to the right of where it is seen. */
function placeOf(page: HTMLElement, view: HTMLElement): { distance: number; width: number } {
  const { left, width } = page.getBoundingClientRect();
  return { distance: left - view.getBoundingClientRect().left, width };
}

/** There the wheel moves the page. */
function isInScrollingPage(element: HTMLElement): boolean {
  for (let parent = element.parentElement; parent; parent = parent.parentElement) {
    const canScroll = parent.scrollHeight > parent.clientHeight;
    if (canScroll && /auto|scroll/.test(getComputedStyle(parent).overflowY)) return true;
  }
  return false;
}
