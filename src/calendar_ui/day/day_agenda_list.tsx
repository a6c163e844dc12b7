/*
 * Draws the items of one day as rows, or a notice when the day has none. DayItemsState turns the
 * date and calendars into entries, and the count from useDrawnCount decides how many of them
 * become rows. While some are left out, an empty list item after the last row carries the watchEnd
 * ref.
 */
import EventAvailableRounded from '@mui/icons-material/EventAvailableRounded';
import { useContext } from 'react';
import { EmptyState } from '../../ui_common/cards/empty_state.tsx';
import { RowList } from '../../ui_common/lists/row_list.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { AgendaItemRow } from './agenda_item_row.tsx';
import styles from './day_agenda_list.module.css';
import { type DayItemsInput, type DayItemsProps, DayItemsState } from './day_items.ts';
import { useDrawnCount } from './use_drawn_count.tsx';

interface DayAgendaListProps extends DayItemsProps {
  /** Whether the rows are dense, below the heading of a card. */
  readonly isInCard?: boolean | undefined;
}

/** Everything on one day, kept up to date. */
export function DayAgendaList({ date, categoryIds, isInCard = false }: DayAgendaListProps) {
  const services = useContext(ServicesContext);
  const input: DayItemsInput = { services, date, categoryIds };
  const day = useViewState(DayItemsState, input);
  // The rows use the date in the state's own props, the same one that entries is worked out from,
  // so that both belong to one day.
  const { entries, props } = day;
  const { drawnCount, watchEnd } = useDrawnCount(props.date.epochDay);

  // Spreading hiddenItems adds its hint and action, or nothing when it is undefined.
  if (entries.length === 0) {
    const empty = { text: day.emptyText, ...day.hiddenItems };
    return isInCard ? (
      <EmptyState look="section" {...empty} />
    ) : (
      <EmptyState icon={EventAvailableRounded} isQuiet {...empty} />
    );
  }
  return (
    <RowList className={styles.list}>
      {entries.slice(0, drawnCount).map(entry => (
        <AgendaItemRow key={entry.id} entry={entry} listDate={props.date} compact={isInCard} />
      ))}
      {drawnCount < entries.length && <li ref={watchEnd} aria-hidden />}
    </RowList>
  );
}
