import { useContext } from 'react';
import { AgendaItemCard } from '../../calendar_ui/list/agenda_item_card.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import type { ContentOf } from '../conversation/messages.ts';
import { EventCardListState } from './event_card_list.ts';
import styles from './item_days.module.css';
import { ItemDays } from './item_days.tsx';

type EventCardListProps = Pick<ContentOf<'eventCardList'>, 'text' | 'items' | 'changes' | 'unused'>;

/** Found items, to read and to open. */
export function EventCardListWidget({ text, items, changes = [], unused }: EventCardListProps) {
  const services = useContext(ServicesContext);
  const { days } = useViewState(EventCardListState, { services, items });
  return (
    <article>
      {text && <strong className={styles.heading}>{text}</strong>}
      {changes.map(change => (
        <p key={change} className={styles.change}>
          {change}
        </p>
      ))}
      {unused && <p className={styles.unused}>{`没用上：${unused}`}</p>}
      <ItemDays days={days} draw={row => <AgendaItemCard key={row.entry.id} {...row} />} />
    </article>
  );
}
