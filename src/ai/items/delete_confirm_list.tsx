import Button from '@mui/material/Button';
import { useContext, useMemo, useState } from 'react';
import type { Services } from '../../app_state/services.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { itemOpenerKey } from '../../events/range/item_opener.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import { occurrenceStartOf } from '../../events/series/occurrence_ref.ts';
import { SaveButton } from '../../ui_common/dialogs/save_button.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { findItemById } from '../conversation/candidate_items.ts';
import type { ChatCard } from '../conversation/chat_card.ts';
import type { ContentOf } from '../conversation/messages.ts';
import { confirmDeletion } from './delete_confirm_list.ts';
import styles from './item_days.module.css';
import { itemDays } from './item_days.ts';
import { ItemDays } from './item_days.tsx';
import { nextDayItem, scopeOfItem } from './meant_item.ts';
import { TickRow } from './tick_row.tsx';
import { isTicked, tickedItems, withAllTicked, withTick } from './ticked_items.ts';

const none: readonly string[] = [];

interface DeleteConfirmListProps {
  readonly card: ChatCard<ContentOf<'deleteConfirm'>>;
}

/** Says that a whole series is deleted, not only the day that is shown. */
function wholeText(services: Services, item: AgendaItem): string | null {
  const { series } = occurrenceStartOf(item, id => findItemById(services, id));
  return series?.recurrence && scopeOfItem(item) === 'all' ? '整个系列' : null;
}

/** Items that the user has asked to delete, with the button that does it. */
export function DeleteConfirmListWidget({ card }: DeleteConfirmListProps) {
  const services = useContext(ServicesContext);
  const { content, isWorking } = card;
  const { items, isDone = false, endingIds = none } = content;
  const days = useMemo(
    () =>
      itemDays(
        services,
        items.map(item => nextDayItem(services, item).copyWith({ id: item.id, recurrence: item.recurrence })),
        item => (endingIds.includes(item.id) ? '本次及以后' : wholeText(services, item)),
      ),
    [services, items, endingIds],
  );
  const [{ toggle, open }] = useState(() => ({
    toggle: (id: string) => card.change(withTick(card.content, id)),
    open(id: string, anchor: HTMLElement) {
      const item = card.content.items.find(other => other.id === id);
      const kind = item instanceof TodoItem ? 'todo' : 'event';
      if (item) services.get(itemOpenerKey).openItem({ id, kind, categoryId: item.categoryId }, anchor);
    },
  }));
  const areAllTicked = tickedItems(content).length === items.length;
  return (
    <article>
      <strong>{`已找到${items.length}个待删除的日程，请确认是否继续删除：`}</strong>
      <ItemDays
        days={days}
        draw={row => {
          const { id } = row.entry;
          const state = { isTicked: isTicked(content, id), isOpen: !isDone };
          return <TickRow key={id} row={row} {...state} onToggle={toggle} onOpen={open} />;
        }}
      />
      <footer className={styles.footer}>
        <Button disabled={isDone} onClick={() => card.change(withAllTicked(card.content))}>
          {areAllTicked ? '取消全选' : '全选'}
        </Button>
        <SaveButton
          saving={isWorking}
          disabled={isDone}
          color="error"
          onClick={() => void confirmDeletion(services, card)}
        >
          {isDone ? '已删除' : '确认删除'}
        </SaveButton>
      </footer>
    </article>
  );
}
