import {
  type ReactNode,
  type RefObject,
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
} from 'react';
import { flushSync } from 'react-dom';
import { deviceKey } from '../../app_state/device_services.ts';
import endless from '../../ui_common/scroll/endless_list.module.css';
import { glideScroll } from '../../ui_common/scroll/glide_scroll.tsx';
import { whenIdle } from '../../ui_common/scroll/when_idle.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import styles from './month_list.module.css';
import type { MonthListBox, MonthListState } from './month_scroller.ts';

interface MonthListProps {
  readonly state: MonthListState;
  readonly page: (index: number, isInSight: boolean) => ReactNode;
  /** Gets the element that scrolls, for who needs it. */
  readonly list?: RefObject<HTMLDivElement | null>;
}

/** Draws the months in sight at once, and one by one, when there is time, those to which the user may turn next. */
export function MonthList({ state, page, list }: MonthListProps) {
  const { clock } = useService(deviceKey);
  const { scroller } = state;
  const view = useRef<HTMLDivElement>(null);
  useImperativeHandle<HTMLDivElement | null, HTMLDivElement | null>(list, () => view.current, []);
  const jumpCount = useNotifier(scroller, () => scroller.jumpCount);
  const glideTarget = useNotifier(scroller, () => scroller.glideTarget);
  const inSight = useNotifier(scroller, () => scroller.inSight);
  const drawn = useNotifier(scroller, () => scroller.drawn);
  const { layout, rowHeight } = scroller;

  useLayoutEffect(() => {
    const element = view.current;
    if (!element) return;
    let known: MonthListBox | null = null;
    const measure = () => {
      const box = boxOf(element);
      if (box && known && box.width === known.width && box.height === known.height) return;
      known = box;
      // Drawn before the browser shows the list in its new size.
      if (box) flushSync(() => state.layOut(box));
    };
    // Measured when all around the list has its place, but not only with the next frame.
    queueMicrotask(measure);
    const { ResizeObserver } = element.ownerDocument.defaultView ?? window;
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, [state]);

  useLayoutEffect(() => {
    // Before there is anything to scroll, this would only cost a layout of the page.
    if (view.current && jumpCount > 0) view.current.scrollTop = scroller.offset;
  }, [scroller, jumpCount]);

  useEffect(() => {
    if (!view.current || glideTarget === null) return;
    const { rowHeight, glideMilliseconds } = scroller;
    return glideScroll(view.current, glideTarget * rowHeight, glideMilliseconds, () => scroller.endGlide());
  }, [scroller, glideTarget]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each month that is drawn, or seen, asks for the next one.
  useEffect(
    () => whenIdle(() => scroller.drawNext(layout.indexOf(clock.today))),
    [scroller, clock, drawn, inSight],
  );

  return (
    <div
      ref={view}
      className={`${endless.list} ${styles.list}`}
      onScroll={event => state.scrolled(event.currentTarget.scrollTop)}
      onScrollEnd={() => state.rested()}
      onWheel={() => scroller.interruptGlide()}
      onTouchStart={() => scroller.interruptGlide()}
    >
      <div className={styles.months} style={{ height: layout.rowCount * rowHeight }}>
        {drawn.map(index => (
          <div
            key={index}
            className={styles.month}
            style={{
              top: layout.startRowOf(index) * rowHeight,
              height: layout.rowsOf(index) * rowHeight,
            }}
          >
            {page(index, index >= inSight.first && index <= inSight.last)}
          </div>
        ))}
      </div>
    </div>
  );
}

/**
 * The room of the list, or null while it is hidden. Unlike a bounding box, it does not change with what the page around
 * is moved by.
 */
function boxOf(element: HTMLElement): MonthListBox | null {
  if (element.clientHeight === 0) return null;
  const style = getComputedStyle(element);
  const coveredHeight = Number.parseFloat(style.paddingBottom);
  return {
    width: Number.parseFloat(style.width),
    height: Number.parseFloat(style.height) - coveredHeight,
    coveredHeight,
  };
}
