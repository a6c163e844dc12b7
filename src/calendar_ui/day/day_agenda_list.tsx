import EventAvailableRounded from '@mui/icons-material/EventAvailableRounded';
import { type ReactNode, useContext } from 'react';
import { CardIconHeader } from '../../ui_common/cards/card_icon_header.tsx';
import { CardShell } from '../../ui_common/cards/card_shell.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { AgendaItemRow } from './agenda_item_row.tsx';
import styles from './day_agenda_list.module.css';
import { type DayItemsInput, type DayItemsProps, DayItemsState } from './day_items.ts';
import { EmptyList } from './empty_list.tsx';
import { useDrawnCount } from './use_drawn_count.tsx';

interface DayAgendaListProps extends DayItemsProps {
  /** As a card, as in an overview. */
  readonly cardMode?: boolean | undefined;
  readonly header?: ReactNode;
}

/** Everything on one day, kept up to date. */
export function DayAgendaList({ date, categoryIds, cardMode = false, header }: DayAgendaListProps) {
  const services = useContext(ServicesContext);
  const input: DayItemsInput = { services, date, categoryIds };
  const { entries, emptyText, props } = useViewState(DayItemsState, input);
  const { drawnCount, watchEnd } = useDrawnCount(props.date.epochDay);
  const hasHeader = Boolean(header);

  if (cardMode && !hasHeader && entries.length === 0) {
    return <CardIconHeader icon={<EventAvailableRounded />} text={emptyText} />;
  }
  const content = (
    <>
      {header}
      {entries.length > 0 ? (
        <ul className={hasHeader ? styles.belowHeader : styles.list}>
          {entries.slice(0, drawnCount).map(entry => (
            <AgendaItemRow
              key={entry.id}
              entry={entry}
              listDate={props.date}
              compact={cardMode && hasHeader}
            />
          ))}
          {drawnCount < entries.length && <li ref={watchEnd} aria-hidden />}
        </ul>
      ) : hasHeader ? (
        <p className={styles.empty}>{emptyText}</p>
      ) : (
        <EmptyList text={emptyText} />
      )}
    </>
  );
  return cardMode ? <CardShell className={styles.card}>{content}</CardShell> : content;
}
