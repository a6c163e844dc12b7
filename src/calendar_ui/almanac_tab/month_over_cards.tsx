/*
 * Puts the month above the cards in a single scroller, where the month can be pulled taller or
 * scrolled away until one week of it is left. Scrolling is reported to the page state, whose
 * `isWeekPinned` decides whether the month or the week lying over it can be used. When scrolling
 * ends, the state names a place to rest and the page glides there, unless a glide is already under
 * way. Pressing a day whose items are hidden glides to the pinned week, too.
 */
import { type CSSProperties, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { Cancel } from '../../base/time/clock.ts';
import { weekNumberWidth } from '../../month_grid/grid/month_layout.ts';
import { WeekdayHeader } from '../../month_grid/months/weekday_header.tsx';
import { glideScroll } from '../../ui_common/scroll/glide_scroll.tsx';
import { whenIdle } from '../../ui_common/scroll/when_idle.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import type { AlmanacHomePageState } from './almanac_home_page.ts';
import { pinnedOffset } from './almanac_month_layout.ts';
import { CardsOfDay } from './cards_of_day.tsx';
import styles from './month_over_cards.module.css';
import { MonthPages, WeekPages } from './month_pages.tsx';
import { useCardsPlace } from './use_cards_place.tsx';
import { useMonthPull } from './use_month_pull.tsx';
import { useRoomForPage } from './use_room_for_page.tsx';

/**
 * With rows of 64 pixels and the week at 140, this is max(140, 336 - 64) = 272: of the month's 336
 * pixels, 64 are left, just the room the pinned week covers.
 */
const cardsStart = ({ rows }: AlmanacHomePageState) => pinnedOffset(rows);

/** The page in one column, as phones have it. */
export function MonthOverCards({ page }: { readonly page: AlmanacHomePageState }) {
  const settings = useService(appSettingsKey);
  const scroller = useRef<HTMLDivElement>(null);
  const month = useRef<HTMLDivElement>(null);
  useRoomForPage(scroller, page);
  useCardsPlace(scroller, page, cardsStart);
  const glideMonthTo = useMonthPull(month, page);
  // `glideTo` is taken out because the rest is spread onto the scroller, which accepts nothing but
  // event handlers from it.
  const { glideTo, ...snapping } = useSnapping(scroller, page);

  const { room, rows, isWeekPinned, isAtTop, headerExtension, monthHeight, monthOptions } = page;
  // A pulled month has no pinned week over it, and a wheel turned down first glides it back to its
  // base height.
  const isPulled = headerExtension > 0;
  const names = [styles.scroller, isPulled ? styles.pulled : isAtTop ? styles.atTop : ''];
  // The stylesheet gets its lengths from these properties, from the same rows as the snapping.
  // Were they worked out apart, the week could lie beside its row.
  const lengths = {
    '--week-top': `${rows.weekRowOffset}px`,
    '--week-height': `${rows.rowHeight}px`,
    '--pinned': `${pinnedOffset(rows)}px`,
  } as CSSProperties;
  return (
    <>
      <div className={styles.weekdays}>
        <WeekdayHeader weekStart={settings.weekStart} inset={weekNumberWidth(room.width, settings)} />
      </div>
      <div
        ref={scroller}
        className={names.join(' ')}
        style={lengths}
        onWheel={({ deltaY }) => isPulled && deltaY > 0 && glideMonthTo(0)}
        {...snapping}
      >
        <div className={styles.column}>
          {!isPulled && <PinnedWeek page={page} />}
          <div
            ref={month}
            className={styles.month}
            style={{ height: monthHeight }}
            inert={isWeekPinned}
            data-tip="month"
          >
            {room.width > 0 && (
              <MonthPages
                page={page}
                area={month}
                width={room.width}
                height={monthHeight}
                options={monthOptions}
                onDayPressed={day => page.hidesItemsOf(day) && glideTo(pinnedOffset(page.rows))}
              />
            )}
          </div>
          <CardsOfDay page={page} canSwipe />
        </div>
      </div>
    </>
  );
}

/**
 * The week of the chosen day. It lies exactly over its row in the month, and stays behind at the top when that scrolls
 * away. The browser does both by itself, so that nothing jumps however fast the user scrolls.
 */
function PinnedWeek({ page }: { readonly page: AlmanacHomePageState }) {
  const { room, rows, isWeekPinned } = page;
  const [isDrawn, setDrawn] = useState(false);
  // The month is drawn first.
  useEffect(() => whenIdle(() => setDrawn(true)), []);

  // Month and week show the same days, so exactly one of them is inert at a time. Otherwise the
  // keyboard and screen readers would meet these days twice.
  return (
    <div className={styles.weekPath}>
      <div className={isWeekPinned ? `${styles.week} ${styles.isPinned}` : styles.week} inert={!isWeekPinned}>
        {isDrawn && room.width > 0 && (
          <WeekPages page={page} width={room.width} height={rows.rowHeight} hasTabStop={isWeekPinned} />
        )}
      </div>
    </div>
  );
}

/** Lets the page come to rest with its whole month, or with one week of it. */
function useSnapping(scroller: React.RefObject<HTMLElement | null>, page: AlmanacHomePageState) {
  // Cancels the glide under way, and is null when there is none. `onScrollEnd` relies on that to
  // tell a glide from a scroll by the user, so every way a glide ends has to reset it.
  const stop = useRef<Cancel | null>(null);
  const interrupt = () => {
    stop.current?.();
    stop.current = null;
  };
  const glideTo = (target: number) => {
    // The former glide must end first, or two would set the position of the same scroller.
    interrupt();
    if (!scroller.current) return;
    // Reaching the target clears `stop`, so that later scrolls can snap again.
    stop.current = glideScroll(scroller.current, target, 350, () => {
      stop.current = null;
    });
  };
  useEffect(
    () => () => {
      // A glide must not outlive the page, whose scroller is gone by then.
      stop.current?.();
      stop.current = null;
    },
    [],
  );

  // Another month has rows of another height: the cards stay right below the week.
  const { rows, isWeekPinned } = page;
  // If rows shrink from 64 to 52 pixels with the week still at 140, the place moves from 272 to
  // 284. A page resting within 2 pixels of 272 moves along, while one at 400, among the cards,
  // stays.
  const place = pinnedOffset(rows);
  const lastPlace = useRef(place);
  useLayoutEffect(() => {
    const { current } = scroller;
    if (current && isWeekPinned && Math.abs(current.scrollTop - lastPlace.current) < 2)
      current.scrollTop = place;
    // Kept up to date even when nothing moves, as the next change is compared with the place just
    // before it. The layout effect does all this before painting, so no gap shows between week and
    // cards.
    lastPlace.current = place;
  }, [scroller, place, isWeekPinned]);

  return {
    glideTo,
    onScroll: () => page.scrolled(scroller.current?.scrollTop ?? 0),
    onScrollEnd(event: React.UIEvent) {
      const { current } = scroller;
      // The months and weeks inside scroll, too, and their events arrive here.
      if (!current || event.target !== current || stop.current) return;
      // Passes on the furthest the page can scroll, since a few short cards may not let it reach
      // the pinned week.
      const target = page.snapTarget(current.scrollHeight - current.clientHeight);
      if (target !== null) glideTo(target);
    },
    onTouchStart: interrupt,
    onPointerDown: interrupt,
  };
}
