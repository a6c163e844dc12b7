import {
  type ComponentType,
  type PointerEvent,
  type Ref,
  useCallback,
  useDeferredValue,
  useEffect,
  useMemo,
  useState,
} from 'react';
import { ServiceKey } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import type { AlmanacHomePageState, DayCardsHandle } from './almanac_home_page.ts';
import styles from './cards_of_day.module.css';
import { DaySwipe } from './day_swipe.ts';

export interface DayCardsProps {
  /** Stays the same object until another day is chosen. */
  readonly date: DateTime;
  readonly onDateChange: (date: DateTime) => void;
  readonly ref: Ref<DayCardsHandle>;
}

/** The cards that go with a day. A folder further up provides them. */
export const dayCardsKey = new ServiceKey<ComponentType<DayCardsProps>>('dayCards');
/** A banner that stands above the cards now and then. */
export const almanacBannerKey = new ServiceKey<ComponentType>('almanacBanner');

interface CardsOfDayProps {
  readonly page: AlmanacHomePageState;
  /** Whether a finger that moves sideways leads to the next day. */
  readonly canSwipe?: boolean;
}

export function CardsOfDay({ page, canSwipe = false }: CardsOfDayProps) {
  const Cards = useService(dayCardsKey);
  const Banner = useService(almanacBannerKey);
  const [swipe] = useState(() => new DaySwipe());
  // At the start the month is seen first, however many cards there are. The cards come right after it, before other
  // months. When the page takes another form they are there at once.
  const [isDrawn, setDrawn] = useState(() => page.cards !== null);
  useEffect(() => {
    const frame = requestAnimationFrame(() => setDrawn(true));
    return () => cancelAnimationFrame(frame);
  }, []);
  // The marker of the chosen day moves first, the cards follow.
  const epochDay = useDeferredValue(page.focusedDate.epochDay);
  const date = useMemo(() => DateTime.ofEpochDay(epochDay), [epochDay]);
  const setDate = useCallback((day: DateTime) => page.setFocusedDate(day), [page]);
  const keepCards = useCallback(
    (cards: DayCardsHandle | null) => {
      page.cards = cards;
    },
    [page],
  );
  const fingers = {
    onPointerDown({ isPrimary, pointerType, clientX, timeStamp }: PointerEvent) {
      if (isPrimary && pointerType !== 'mouse') swipe.press(clientX, timeStamp);
      else swipe.cancel();
    },
    onPointerMove: ({ clientX, timeStamp }: PointerEvent) => swipe.moveTo(clientX, timeStamp),
    // The browser cancels what goes up or down, since that scrolls.
    onPointerCancel: () => swipe.cancel(),
    onPointerUp({ clientX, timeStamp }: PointerEvent) {
      const days = swipe.letGo(clientX, timeStamp);
      if (days !== 0) page.stepDays(days);
    },
  };
  // While cards are arranged, a finger moves them and no days.
  const isSwiped = canSwipe && !page.isArranging;
  return (
    <div className={isSwiped ? `${styles.cards} ${styles.swiped}` : styles.cards} {...(isSwiped && fingers)}>
      {isDrawn && <Banner />}
      {isDrawn && <Cards ref={keepCards} date={date} onDateChange={setDate} />}
    </div>
  );
}
