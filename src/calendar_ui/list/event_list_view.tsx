import EventAvailableRounded from '@mui/icons-material/EventAvailableRounded';
import CircularProgress from '@mui/material/CircularProgress';
import { type CSSProperties, memo, useContext, useEffect, useLayoutEffect, useRef } from 'react';
import { flushSync } from 'react-dom';
import { DateTime } from '../../base/time/date_time.ts';
import { fullDayText } from '../../calendar_core/days/date_texts.ts';
import { relativeDayWord } from '../../calendar_core/days/relative_day_word.ts';
import type { AgendaFilter } from '../../events/range/agenda_filter.ts';
import type { DaySelection } from '../../month_grid/grid/day_selection.ts';
import type { MonthController } from '../../month_grid/months/month_controller.ts';
import { EmptyState } from '../../ui_common/cards/empty_state.tsx';
import { PillBadge } from '../../ui_common/cards/pill_badge.tsx';
import { useRowKeys } from '../../ui_common/lists/use_row_keys.tsx';
import { usePalette } from '../../ui_common/look/app_theme_provider.tsx';
import endless from '../../ui_common/scroll/endless_list.module.css';
import { glideScroll } from '../../ui_common/scroll/glide_scroll.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { calendarPagesKey } from '../page/calendar_pages.ts';
import { AgendaItemCard } from './agenda_item_card.tsx';
import styles from './event_list_view.module.css';
import { EventListViewState } from './event_list_view.ts';
import type { DrawnDay } from './listed_days.ts';
import { PickableItemCard } from './pickable_item_card.tsx';

interface EventListViewProps {
  readonly control: MonthController;
  readonly selection: DaySelection;
  /** Told the day at the top whenever the list rests. */
  readonly place: DaySelection;
  readonly filter: AgendaFilter;
  readonly embedded?: boolean;
}

/** What is on each day, without an end to either side. */
export function EventListView({ embedded = false, ...input }: EventListViewProps) {
  const services = useContext(ServicesContext);
  const state = useViewState(EventListViewState, { services, ...input });
  const scroller = useRef<HTMLDivElement>(null);
  const { list, today } = state;
  const isPicking = useNotifier(services.get(calendarPagesKey).isPicking) && !embedded;
  const { jumpCount, glideTarget, sizes, last } = list;

  useLayoutEffect(() => {
    const element = scroller.current;
    if (!element) return;
    const measure = () => state.layOut(Number.parseFloat(getComputedStyle(element).height));
    const observer = new ResizeObserver(() => flushSync(measure));
    observer.observe(element);
    return () => observer.disconnect();
  }, [state]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the count says that the place is to be taken again.
  useLayoutEffect(() => {
    if (scroller.current) scroller.current.scrollTop = list.offset;
  }, [list, jumpCount]);

  useEffect(() => {
    if (!scroller.current || glideTarget === null) return;
    return glideScroll(scroller.current, glideTarget, 300, () => state.endGlide());
  }, [state, glideTarget]);

  return (
    <div
      ref={scroller}
      {...useRowKeys(scroller)}
      className={endless.list}
      style={{ '--head': `${sizes.head}px`, '--card': `${sizes.card}px` } as CSSProperties}
      onScroll={event => state.scrolled(event.currentTarget.scrollTop)}
      onScrollEnd={() => state.rested()}
      onWheel={() => state.endGlide()}
      onTouchStart={() => state.endGlide()}
    >
      <div className={styles.days} style={{ height: list.height }}>
        {list.drawn.map(({ day, ...listed }) => (
          <Day key={day} day={day} daysAway={day - today.epochDay} isPicking={isPicking} {...listed} />
        ))}
        {(state.isWaiting || state.endsEmpty) && (
          <div
            className={styles.end}
            style={{ top: last.top + last.height, height: sizes.view - sizes.head }}
          >
            {state.isWaiting ? (
              <CircularProgress className={styles.waiting ?? ''} aria-label="正在读取日程" />
            ) : (
              <EmptyState icon={EventAvailableRounded} text="暂无日程" {...state.hiddenItems} />
            )}
          </div>
        )}
      </div>
    </div>
  );
}

interface DayProps extends DrawnDay {
  readonly daysAway: number;
  /** Whether the user is picking what to share. */
  readonly isPicking: boolean;
}

const Day = memo(function Day({ day, daysAway, isPicking, entries, from, to, top, height }: DayProps) {
  const Card = isPicking ? PickableItemCard : AgendaItemCard;
  const { accent } = usePalette();
  const date = DateTime.ofEpochDay(day);
  return (
    <section className={styles.day} style={{ top, height }}>
      <header className={styles.head}>
        <h2>{fullDayText(date)}</h2>
        <PillBadge text={relativeDayWord(daysAway)} color={daysAway === 0 ? accent : undefined} />
      </header>
      <ul style={{ paddingTop: `calc(${from} * var(--card))` }}>
        {entries.slice(from, to).map(entry => (
          <Card key={entry.id} entry={entry} day={day} />
        ))}
      </ul>
    </section>
  );
});
