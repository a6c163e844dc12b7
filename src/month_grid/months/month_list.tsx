import {
  type ReactNode,
  useCallback,
  useDeferredValue,
  useEffect,
  useLayoutEffect,
  useRef,
  useSyncExternalStore,
} from 'react';
import { flushSync } from 'react-dom';
import { monthCount } from '../month_geometry.ts';
import { glideScroll } from './glide_scroll.tsx';
import styles from './month_list.module.css';
import type { MonthListState, MonthRange, MonthScroller } from './month_scroller.ts';

interface MonthListProps {
  readonly state: MonthListState;
  /** A month to which the user often returns: it stays drawn, with the one after it. */
  readonly keptIndex: number;
  readonly page: (index: number) => ReactNode;
}

const none: MonthRange = { first: 0, last: -1 };

/** Draws the months in sight at once, and when there is time for it those before and after them. */
export function MonthList({ state, keptIndex, page }: MonthListProps) {
  const { scroller } = state;
  const view = useRef<HTMLDivElement>(null);
  const jumpCount = useScroller(scroller, () => scroller.jumpCount);
  const glideTarget = useScroller(scroller, () => scroller.glideTarget);
  const inSight = useScroller(scroller, () => scroller.inSight);
  const passed = useDeferredValue(inSight, none);
  const { layout, rowHeight } = scroller;

  useLayoutEffect(() => {
    const element = view.current;
    if (!element) return;
    const observer = new ResizeObserver(([entry]) => {
      if (!entry) return;
      const { width, height } = entry.contentRect;
      // Drawn before the browser shows the list in its new size.
      flushSync(() => state.layOut({ width, height, coveredHeight: element.clientHeight - height }));
    });
    observer.observe(element);
    return () => observer.disconnect();
  }, [state]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the count says that the place is to be taken again.
  useLayoutEffect(() => {
    if (view.current) view.current.scrollTop = scroller.offset;
  }, [scroller, jumpCount]);

  useEffect(() => {
    if (!view.current || glideTarget === null) return;
    return glideScroll(view.current, glideTarget * scroller.rowHeight, () => scroller.endGlide());
  }, [scroller, glideTarget]);

  return (
    <div
      ref={view}
      className={styles.list}
      onScroll={event => state.scrolled(event.currentTarget.scrollTop)}
      onScrollEnd={() => state.rested()}
      onWheel={() => scroller.interruptGlide()}
      onTouchStart={() => scroller.interruptGlide()}
    >
      <div className={styles.months} style={{ height: layout.rowCount * rowHeight }}>
        {monthsToDraw(inSight, passed, keptIndex).map(index => (
          <div
            key={index}
            // Else the keyboard would lead to what nobody sees.
            inert={index < inSight.first || index > inSight.last}
            className={styles.month}
            style={{
              top: layout.startRowOf(index) * rowHeight,
              height: layout.rowsOf(index) * rowHeight,
            }}
          >
            {page(index)}
          </div>
        ))}
      </div>
    </div>
  );
}

function monthsToDraw(inSight: MonthRange, passed: MonthRange, keptIndex: number): readonly number[] {
  const drawn = new Set<number>();
  const add = (first: number, last: number) => {
    for (let index = Math.max(first, 0); index <= Math.min(last, monthCount - 1); index++) drawn.add(index);
  };
  add(inSight.first, inSight.last);
  if (passed !== none) {
    add(passed.first - 1, passed.last + 1);
    add(keptIndex, keptIndex + 1);
  }
  return [...drawn].sort((a, b) => a - b);
}

function useScroller<T>(scroller: MonthScroller, read: () => T): T {
  const listen = useCallback((changed: () => void) => scroller.listen(changed), [scroller]);
  return useSyncExternalStore(listen, read);
}
