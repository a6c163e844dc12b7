import { type ComponentType, type PointerEvent, useContext, useDeferredValue, useState } from 'react';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { ServiceKey } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { DayHeaderLabel } from '../../ui_common/cards/day_header_label.tsx';
import { ServicesContext, useService } from '../../ui_common/state/services_context.tsx';
import { dateDetailsPageKey } from '../day/date_details_page_key.ts';
import { DayAgendaList } from '../day/day_agenda_list.tsx';
import { CalendarAlmanacCard } from './almanac_card.tsx';
import type { AlmanacHomePageState } from './almanac_home_page.ts';
import styles from './cards_of_day.module.css';
import { DaySwipe } from './day_swipe.ts';

export interface DayCardsProps {
  readonly date: DateTime;
  readonly today: DateTime;
  readonly onDateChange: (date: DateTime) => void;
}

/** Who has more cards for a day than these provides them at start. */
export const dayCardsKey = new ServiceKey<ComponentType<DayCardsProps>>('dayCards');

interface CardsOfDayProps {
  readonly page: AlmanacHomePageState;
  /** Sideways to the next day. */
  readonly canSwipe?: boolean;
}

export function CardsOfDay({ page, canSwipe = false }: CardsOfDayProps) {
  const Cards = useContext(ServicesContext).find(dayCardsKey) ?? DayCards;
  const [swipe] = useState(() => new DaySwipe());
  // The marker moves first.
  const date = useDeferredValue(page.focusedDate);
  const fingers = {
    onPointerDown({ isPrimary, pointerType, clientX, timeStamp }: PointerEvent) {
      if (isPrimary && pointerType !== 'mouse') swipe.press(clientX, timeStamp);
      else swipe.cancel();
    },
    onPointerMove: ({ clientX, timeStamp }: PointerEvent) => swipe.moveTo(clientX, timeStamp),
    // What goes up or down scrolls.
    onPointerCancel: () => swipe.cancel(),
    onPointerUp({ clientX, timeStamp }: PointerEvent) {
      const days = swipe.letGo(clientX, timeStamp);
      if (days !== 0) page.stepDays(days);
    },
  };
  return (
    <div className={canSwipe ? `${styles.cards} ${styles.swiped}` : styles.cards} {...(canSwipe && fingers)}>
      <Cards date={date} today={page.today} onDateChange={day => page.setFocusedDate(day)} />
    </div>
  );
}

function DayCards({ date, today }: DayCardsProps) {
  const pages = useService(pageOpenerKey);
  const openDetails = () => pages.open(dateDetailsPageKey, date);
  return (
    <>
      <CalendarAlmanacCard date={date} />
      <DayAgendaList
        date={date}
        cardMode
        header={<DayHeaderLabel date={date} today={today} onClick={openDetails} />}
      />
    </>
  );
}
