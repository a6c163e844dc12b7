import { type CSSProperties, memo, useContext, useMemo } from 'react';
import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { monthDayText } from '../../calendar_core/days/date_texts.ts';
import type { CardOptions } from '../../tools/clocks/clock_options.ts';
import { ServicesContext, useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { type MonthCardItem, monthCardLayoutKey } from '../boards/card_board.ts';
import { type MonthCardKind, monthCardKinds } from '../boards/month_card_kinds.ts';
import type { CardActions } from '../cards/card_props.ts';
import { cardActionWidth } from '../cards/frame/card_action.tsx';
import { CardFrame } from '../cards/frame/card_frame.tsx';
import { openQuickEntry } from '../cards/lists/open_quick_entry.ts';
import { ViewAllAction } from '../cards/lists/view_all_action.tsx';
import { openRow } from '../rows/open_row.ts';
import { bodyHeight } from './body_height.ts';
import { AdjustButton, CardControl } from './card_controls.tsx';
import { MonthCardBody } from './month_card_bodies.tsx';
import styles from './month_card_view.module.css';
import { MonthCardsContext } from './month_cards_context.tsx';
import { openMonthCard } from './open_month_card.ts';
import { useHasCard } from './use_has_card.tsx';

interface MonthCardViewProps {
  readonly card: MonthCardItem;
  /** Whether nothing on the card answers: it is the copy that follows the pointer, or not on the board. */
  readonly isPicture?: boolean;
  readonly isEditing?: boolean;
}

/** The cards that show the chosen day. The others are about the present one. */
const kindsWithDay: readonly MonthCardKind[] = ['date', 'agenda', 'calendar', 'almanac', 'course'];
/** The cards whose content changes with the time of day. */
const kindsWithTime: readonly MonthCardKind[] = [
  'weather',
  'progress',
  'almanac',
  'course',
  'flipClock',
  'analogClock',
  'worldClock',
];
const listKinds: readonly MonthCardKind[] = ['agenda', 'upcoming', 'todo', 'festivals', 'dates'];
/** Width of the button in the header of the almanac, in pixels. */
const luckyDaysWidth = 64;
const noOptions: CardOptions = {};

/** A card beside the month. */
export const MonthCardView = memo(function MonthCardView(props: MonthCardViewProps) {
  const { card, isPicture = false, isEditing = false } = props;
  const { kind, size } = card;
  const services = useContext(ServicesContext);
  const board = services.get(monthCardLayoutKey);
  const around = useContext(MonthCardsContext);
  const options = useNotifier(board, () => (around ? board.optionsOf(card) : noOptions));
  const ownDate = useNotifier(board, () => (around ? board.dateOf(card) : null));
  const now = useNow(kindsWithTime.includes(kind));
  const chosenDate = kindsWithDay.includes(kind) ? around?.date : undefined;
  const { epochDay } = ownDate ?? chosenDate ?? now;
  const date = useMemo(() => DateTime.ofEpochDay(epochDay), [epochDay]);

  const chooseDate = isPicture || isEditing ? undefined : around?.chooseDate;
  const actions = useMemo<CardActions | null>(
    () =>
      chooseDate
        ? {
            openRow(row, anchor) {
              board.report('open_entry', card);
              openRow(services, row, anchor, { size: card.size, openDate: chooseDate });
            },
            // When the user returns the card to the chosen day, or to today, it follows that again.
            setDate(day) {
              const followed = chosenDate ?? services.get(deviceKey).clock.today;
              board.setDate(card, followed.isSameDay(day) ? null : day.date);
            },
            open: () => openMonthCard(services, card, date),
            openTool: id => openQuickEntry(services, id),
          }
        : null,
    [services, board, card, chooseDate, chosenDate, date],
  );

  const { title } = monthCardKinds[kind];
  const isDayNamed = useHasCard('date') || kind !== 'agenda';
  const isSmall = size === 'small';
  const hasHeading = listKinds.includes(kind) && !isSmall;
  const hasViewAll = listKinds.includes(kind) && isSmall;
  const hasLuckyDays = kind === 'almanac' && !isSmall;
  const height = bodyHeight(kind, size);
  return (
    <CardFrame
      title={isDayNamed ? title : `${title} · ${monthDayText(date)}`}
      hasHeading={hasHeading}
      isArranged={isEditing}
      className={styles.card}
      actions={
        hasViewAll && actions && <ViewAllAction isFestivals={kind === 'festivals'} onClick={actions.open} />
      }
      fixedAction={(hasHeading || hasLuckyDays) && actions && <CardControl {...{ card, date, actions }} />}
      cover={isEditing && <AdjustButton card={card} />}
    >
      <div
        className={height === null ? styles.grown : styles.drawn}
        style={{ '--height': `${height}px` } as CSSProperties}
      >
        <MonthCardBody
          {...{ kind, size, now, date, options, actions }}
          cornerInset={hasViewAll ? cardActionWidth : hasLuckyDays ? luckyDaysWidth : 0}
        />
      </div>
    </CardFrame>
  );
});

/** The time, by the minute or only by the day. The same object until the next one begins. */
function useNow(isMinuteCounted: boolean): DateTime {
  const { clock } = useService(deviceKey);
  const ticker = useService(tickerKey);
  const unit = isMinuteCounted ? 60_000 : 86_400_000;
  const count = useNotifier(isMinuteCounted ? ticker.minutes : ticker.days, () =>
    Math.floor(clock.now.reading / unit),
  );
  return useMemo(() => DateTime.ofReading(count * unit), [count, unit]);
}
