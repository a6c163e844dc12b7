import {
  type CSSProperties,
  type ReactNode,
  type RefObject,
  useEffect,
  useLayoutEffect,
  useRef,
} from 'react';
import { flushSync } from 'react-dom';
import { useHingeSplit } from '../look/use_screen.tsx';
import { aroundHinge } from '../split/around_hinge.ts';
import { useNotifier } from '../state/use_notifier.tsx';
import { useZoom } from '../zoom/use_zoom.tsx';
import { glideScroll } from './glide_scroll.tsx';
import styles from './scrolled_grid.module.css';
import type { ScrolledGridState } from './scrolled_grid.ts';
import { whenIdle } from './when_idle.tsx';

interface ScrolledGridProps {
  /** The element that scrolls. */
  readonly grid: RefObject<HTMLDivElement | null>;
  readonly state: ScrolledGridState<unknown>;
  readonly rowCount: number;
  /**
   * How many days lie between two places where the grid comes to rest when it is scrolled by hand. The first day is
   * such a place.
   */
  readonly snapDays?: number | undefined;
  /** Whether one swipe leads to the next page, and never further. */
  readonly turnsPages?: boolean;
  readonly head: ReactNode;
  /** What lies among the rows: the axis and the days. */
  readonly children: ReactNode;
}

/**
 * A grid that scrolls in all directions. What stands in it finds its lengths in style variables: `--axis`, `--days` and
 * `--head`.
 */
export function ScrolledGrid(props: ScrolledGridProps) {
  const { grid, state, rowCount, snapDays = 0, turnsPages = false, head, children } = props;
  const { strip, rows, axisWidth, headHeight } = state;
  const { columnWidth, dayCount } = strip;
  const zoom = useZoom(state.zoomedAt);
  useScrolling(grid, state);
  const bar = useRef<HTMLDivElement>(null);
  const barTop = useRef(0);
  const firstDay = useNotifier(strip, () => strip.firstDay);
  const rowHeight = useNotifier(rows.height);
  const isFree = useNotifier(strip, () => strip.glideTarget === null && !strip.isHeld);
  const page = useNotifier(strip, () => strip.page);
  const places = turnsPages
    ? [page - dayCount, page, page + dayCount]
    : daysFrom(firstDay, snapDays && Math.ceil((strip.lastDay - firstDay + 1) / snapDays), snapDays);
  const lengths = {
    '--axis': `${axisWidth}px`,
    '--covered-left': `${axisWidth}px`,
    '--column': `${(state.isSplit ? dayCount : 1) * columnWidth}px`,
    '--days': `${dayCount * columnWidth}px`,
    '--head': `${headHeight}px`,
    '--row-count': rowCount,
  };
  return (
    <div ref={zoom} className={styles.frame}>
      <div
        ref={grid}
        className={places.length > 0 && isFree ? `${styles.grid} ${styles.snapping}` : styles.grid}
        style={lengths as CSSProperties}
        onScroll={({ currentTarget: { clientWidth, clientHeight, scrollLeft, scrollTop } }) => {
          // The browser moves a grid that is hidden or gets another size. That does not count.
          if (clientWidth !== state.box.width || clientHeight !== state.box.height) return;
          if (bar.current && scrollTop !== barTop.current) {
            bar.current.scrollTop = scrollTop;
            barTop.current = bar.current.scrollTop;
          }
          state.scrolled(scrollLeft, scrollTop);
        }}
        onScrollEnd={() => state.rested()}
        onWheel={({ deltaX, deltaY, shiftKey }) => {
          if (shiftKey || Math.abs(deltaX) > Math.abs(deltaY)) strip.interruptGlide();
        }}
        onTouchStart={() => strip.interruptGlide()}
      >
        {columnWidth > 0 && (
          <div
            className={styles.strip}
            style={{ width: axisWidth + (strip.lastDay - firstDay + 1) * columnWidth }}
          >
            {places.map(day => (
              <div
                key={day}
                className={styles.place}
                style={{
                  left: axisWidth + (day - firstDay) * columnWidth,
                  width: (turnsPages ? dayCount : snapDays) * columnWidth,
                  // Pages are turned one by one; a fling passes many days.
                  scrollSnapStop: turnsPages || snapDays > 1 ? 'always' : 'normal',
                }}
              />
            ))}
            <div className={styles.head}>{head}</div>
            <div
              className={state.isSplit ? `${styles.rows} ${styles.split}` : styles.rows}
              style={{ height: rowCount * rowHeight }}
            >
              {children}
            </div>
          </div>
        )}
      </div>
      {/* With a scrollbar of its own, the grid would have a second one below, for days without an end. */}
      <div
        ref={bar}
        className={styles.bar}
        aria-hidden="true"
        tabIndex={-1}
        onScroll={({ currentTarget: { scrollTop } }) => {
          if (grid.current && Math.abs(scrollTop - barTop.current) >= 1) grid.current.scrollTop = scrollTop;
        }}
      >
        <div
          className={styles.length}
          style={{ '--length': `${headHeight + rowCount * rowHeight}px` } as CSSProperties}
        />
      </div>
    </div>
  );
}

function daysFrom(first: number, count: number, step: number): readonly number[] {
  return Array.from({ length: count }, (_, at) => first + at * step);
}

/** Brings the grid to where the state says that it stands. When the user scrolls, the browser does so. */
function useScrolling(grid: RefObject<HTMLDivElement | null>, state: ScrolledGridState<unknown>): void {
  const { strip, rows } = state;
  const jumpCount = useNotifier(strip, () => strip.jumpCount);
  const glideTarget = useNotifier(strip, () => strip.glideTarget);
  const inSight = useNotifier(strip, () => strip.inSight.first);
  const drawn = useNotifier(strip, () => strip.drawn);
  const rowJumpCount = useNotifier(rows, () => rows.jumpCount);
  const isZooming = useNotifier(rows, () => rows.isZooming);
  const hinge = useHingeSplit();

  useLayoutEffect(() => {
    const element = grid.current;
    if (!element) return;
    // Drawn at once, before the browser shows the grid in its new size.
    const observer = new ResizeObserver(() => {
      const { clientWidth: width, clientHeight: height } = element;
      const split = hinge && aroundHinge(hinge, element.getBoundingClientRect());
      const coveredHeight = Number.parseFloat(getComputedStyle(element).paddingBottom);
      flushSync(() => state.layOut({ width, height, coveredHeight, hinge: split }));
    });
    observer.observe(element);
    return () => observer.disconnect();
  }, [grid, state, hinge]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the counts say that the place is to be taken again.
  useLayoutEffect(() => {
    if (grid.current) grid.current.scrollLeft = strip.offset;
  }, [strip, jumpCount]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the same for the rows.
  useLayoutEffect(() => {
    if (!grid.current) return;
    grid.current.scrollTop = rows.top * rows.height.value;
    rows.jumped(grid.current.scrollTop);
  }, [rows, rowJumpCount]);

  useEffect(() => {
    if (!grid.current || glideTarget === null) return;
    const offset = (glideTarget - strip.firstDay) * strip.columnWidth;
    return glideScroll(grid.current, offset, 300, () => strip.endGlide(), 'scrollLeft');
  }, [grid, strip, glideTarget]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each day that is drawn, or seen, asks for the next one.
  useEffect(
    () => (isZooming ? undefined : whenIdle(() => strip.drawNext())),
    [strip, isZooming, drawn, inSight],
  );
}
