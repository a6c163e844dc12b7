import Button from '@mui/material/Button';
import { useContext } from 'react';
import { itemOpenerKey } from '../../events/range/item_opener.ts';
import { PillBadge } from '../../ui_common/cards/pill_badge.tsx';
import { SaveButton } from '../../ui_common/dialogs/save_button.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import type { ChatCard } from '../conversation/chat_card.ts';
import type { ContentOf } from '../conversation/messages.ts';
import { confirmDeletion } from './delete_confirm_list.ts';
import styles from './item_days.module.css';
import { itemDays } from './item_days.ts';
import { ItemDays } from './item_days.tsx';
import { TickRow } from './tick_row.tsx';
import { isTicked, tickedItems, withAllTicked, withTick } from './ticked_items.ts';

interface DeleteConfirmListProps {
  readonly card: ChatCard<ContentOf<'deleteConfirm'>>;
}

/** Items that were asked to be deleted, and go once the user says so. */
export function DeleteConfirmListWidget({ card }: DeleteConfirmListProps) {
  const services = useContext(ServicesContext);
  const { content, isWorking } = card;
  const { items, isDone = false } = content;
  const areAllTicked = tickedItems(content).length === items.length;
  return (
    <article>
      <strong>{`已找到${items.length}个待删除的日程，请确认是否继续删除：`}</strong>
      <ItemDays
        days={itemDays(services, items)}
        draw={row => (
          <TickRow
            key={row.entry.id}
            row={row}
            isTicked={isTicked(content, row.entry.id)}
            isOpen={!isDone}
            onToggle={id => card.change(withTick(card.content, id))}
            onOpen={({ entry }, anchor) => services.get(itemOpenerKey).openItem(entry, anchor)}
          >
            {items.some(({ id, recurrence }) => id === row.entry.id && recurrence) && (
              <PillBadge text="整个系列" />
            )}
          </TickRow>
        )}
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
