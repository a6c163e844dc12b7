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
import { deviceKey } from '../../app_state/device_services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import { monthCount, monthIndexSince1900 } from '../month_geometry.ts';
import { glideScroll } from './glide_scroll.tsx';
import styles from './month_list.module.css';
import type { MonthListState, MonthRange, MonthScroller } from './month_scroller.ts';

interface MonthListProps {
  readonly state: MonthListState;
  readonly page: (index: number) => ReactNode;
}

const none: MonthRange = { first: 0, last: -1 };

/** Draws the months in sight at once, and as soon as there is time those to which the user may turn next. */
export function MonthList({ state, page }: MonthListProps) {
  const { clock } = useService(deviceKey);
  const { scroller } = state;
  const view = useRef<HTMLDivElement>(null);
  const jumpCount = useScroller(scroller, () => scroller.jumpCount);
  const glideTarget = useScroller(scroller, () => scroller.glideTarget);
  const inSight = useScroller(scroller, () => scroller.inSight);
  const centre = useDeferredValue(inSight, none);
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
    const { rowHeight, glideMilliseconds } = scroller;
    return glideScroll(view.current, glideTarget * rowHeight, glideMilliseconds, () => scroller.endGlide());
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
        {monthsToDraw(inSight, centre, clock.today).map(index => (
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

function monthsToDraw(inSight: MonthRange, centre: MonthRange, today: DateTime): readonly number[] {
  const indexes = new Set<number>();
  const add = (first: number, last: number) => {
    for (let index = Math.max(first, 0); index <= Math.min(last, monthCount - 1); index++) indexes.add(index);
  };
  add(inSight.first, inSight.last);
  if (centre !== none) {
    add(centre.first - 1, centre.last + 1);
    // At the end of a month the next one is shown with it.
    const todayIndex = monthIndexSince1900(today);
    add(todayIndex, todayIndex + 1);
  }
  return [...indexes].sort((a, b) => a - b);
}

function useScroller<T>(scroller: MonthScroller, read: () => T): T {
  const listen = useCallback((changed: () => void) => scroller.listen(changed), [scroller]);
  return useSyncExternalStore(listen, read);
}
