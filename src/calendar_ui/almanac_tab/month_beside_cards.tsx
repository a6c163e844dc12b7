/*
 * Lays out the month and the cards as two panes, side by side or on the two sides of a hinge. The
 * box of the month is measured into `page.room`, from which the month pages get their size, while
 * the cards scroll in a pane of their own. On entry the shared page state is put back to a month
 * that is neither pulled nor scrolled, as this form offers neither.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { weekNumberWidth } from '../../month_grid/grid/month_layout.ts';
import type { MonthPageOptions } from '../../month_grid/grid/month_page_options.ts';
import { WeekdayHeader } from '../../month_grid/months/weekday_header.tsx';
import type { HingeSplit } from '../../ui_common/look/screen_layout.ts';
import { aroundHinge } from '../../ui_common/split/around_hinge.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import type { AlmanacHomePageState } from './almanac_home_page.ts';
import { CardsOfDay } from './cards_of_day.tsx';
import styles from './month_beside_cards.module.css';
import { MonthPages } from './month_pages.tsx';
import { useCardsPlace } from './use_cards_place.tsx';
import { useRoomForPage } from './use_room_for_page.tsx';

interface MonthBesideCardsProps {
  readonly page: AlmanacHomePageState;
  /** A hinge of the screen, with the month on one side and the cards on the other. */
  readonly hinge: HingeSplit | null;
}

/**
 * The weekday names stand above the month pages here, so the pages leave out their own header. As
 * a constant it is the same object at every drawing.
 */
const options: MonthPageOptions = { showsHeader: false, filter: { isView: true } };

/**
 * The cards have a scroller to themselves, so they begin at its very top. In one column they begin
 * below the pinned week instead.
 */
const cardsStart = () => 0;

/** The page in a wide window, or on both sides of a hinge. */
export function MonthBesideCards({ page, hinge }: MonthBesideCardsProps) {
  const settings = useService(appSettingsKey);
  const month = useRef<HTMLDivElement>(null);
  const panes = useRef<HTMLDivElement>(null);
  const [split, setSplit] = useState<ReturnType<typeof aroundHinge>>();
  const cards = useRef<HTMLDivElement>(null);
  // Takes the box of the month alone, without the weekday names above it, so the rows are fitted
  // into the height they really have.
  useRoomForPage(month, page);
  useCardsPlace(cards, page, cardsStart);
  // The month may have been pulled or scrolled away while the page had another form.
  useLayoutEffect(() => {
    page.pullTo(0);
    page.scrolled(0);
    // Holds just as long as this form is mounted; the cleanup takes it back before the page goes
    // on in one column.
    page.isBesideCards = true;
    return () => {
      page.isBesideCards = false;
    };
  }, [page]);
  // The split depends on where the panes lie on the screen, so it can be worked out only once they
  // are in the document. A layout effect does this before the browser paints, and the month is not
  // seen at a wrong size first. Without a hinge the split is undefined, and the stylesheet alone
  // divides the panes.
  useLayoutEffect(() => {
    const box = panes.current?.getBoundingClientRect();
    setSplit(hinge && box ? aroundHinge(hinge, box) : undefined);
  }, [hinge]);

  // While the width is still 0, no month is drawn.
  const { width, height } = page.room;
  return (
    <div
      ref={panes}
      className={styles.panes}
      style={split && { flexDirection: split.isSideBySide ? 'row' : 'column', gap: split.gap }}
    >
      <div className={styles.calendar} style={split && { flex: `0 0 ${split.firstSize}px` }}>
        <WeekdayHeader weekStart={settings.weekStart} inset={weekNumberWidth(width, settings)} />
        <div ref={month} className={styles.month}>
          {width > 0 && <MonthPages {...{ page, width, height, options }} area={month} />}
        </div>
      </div>
      <div ref={cards} className={styles.cards}>
        <CardsOfDay page={page} />
      </div>
    </div>
  );
}
