import EventAvailableRounded from '@mui/icons-material/EventAvailableRounded';
import { type ReactNode, useContext } from 'react';
import { itemEditorKey } from '../../events/operations/item_editor.ts';
import { CardShell } from '../../ui_common/cards/card_shell.tsx';
import { EmptyState } from '../../ui_common/cards/empty_state.tsx';
import { usePhoneLayout } from '../../ui_common/look/use_phone_layout.tsx';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { AgendaItemRow } from './agenda_item_row.tsx';
import styles from './day_agenda_list.module.css';
import { type DayItemsInput, type DayItemsProps, DayItemsState } from './day_items.ts';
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

  const hasFloatingButton = usePhoneLayout() || !cardMode;
  const create = {
    label: '新建日程',
    run: (anchor: Anchor) => services.get(itemEditorKey).showEventEditor({ start: props.date, anchor }),
  };
  const action = hasFloatingButton ? undefined : create;

  if (cardMode && !hasHeader && entries.length === 0) {
    return <EmptyState look="line" icon={EventAvailableRounded} text={emptyText} action={action} />;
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
      ) : (
        <EmptyState
          look={hasHeader ? 'section' : 'page'}
          icon={hasHeader ? undefined : EventAvailableRounded}
          text={emptyText}
          action={action}
        />
      )}
    </>
  );
  return cardMode ? <CardShell className={styles.card}>{content}</CardShell> : content;
}
