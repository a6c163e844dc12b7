import Button from '@mui/material/Button';
import { useCallback, useContext, useMemo, useState } from 'react';
import { CalendarSelector } from '../../events/calendars/selector/calendar_selector.tsx';
import { TodoListPicker } from '../../todos/lists/todo_list_picker.tsx';
import { SaveButton } from '../../ui_common/dialogs/save_button.tsx';
import { SegmentedButtonGroup } from '../../ui_common/segments/segmented_button_group.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import type { ChatCard } from '../conversation/chat_card.ts';
import { editDraft } from './edit_draft.tsx';
import { describeDraft, EventListImport } from './event_list_import.ts';
import type { ItemDrafts } from './item_cards.ts';
import styles from './item_days.module.css';
import { itemDays } from './item_days.ts';
import { ItemDays } from './item_days.tsx';
import { PlanImport } from './plan_import.tsx';
import { TickRow } from './tick_row.tsx';
import { isTicked } from './ticked_items.ts';

interface EventListImportProps {
  readonly card: ChatCard<ItemDrafts>;
}

const types = [
  { value: 'events', label: '导入日程' },
  { value: 'todos', label: '导入待办' },
] as const;

/** Proposed events or todos, to look through, to change and to keep. */
export function EventListImportWidget({ card }: EventListImportProps) {
  const { isPlan, isDone } = card.content;
  return isPlan && !isDone ? <PlanImport card={card} /> : <DraftList card={card} />;
}

function DraftList({ card }: EventListImportProps) {
  const services = useContext(ServicesContext);
  const { content, isWorking } = card;
  const [list] = useState(() => new EventListImport(services, card));
  const { items } = list;
  const days = useMemo(() => itemDays(services, items, () => null, describeDraft), [services, items]);
  const edit = useCallback(
    (id: string, anchor: HTMLElement) => {
      const item = list.items.find(other => other.id === id);
      if (item) void editDraft(services, item, changed => list.replace(changed), anchor);
    },
    [services, list],
  );
  const { isDone = false, importType } = content;
  const isBusy = isDone || isWorking;
  return (
    <article>
      {content.text !== '' && <strong className={styles.heading}>{content.text}</strong>}
      {content.unused && <p className={styles.unused}>{`没用上：${content.unused}`}</p>}
      <ItemDays
        days={days}
        draw={row => {
          const { id } = row.entry;
          const state = { isTicked: isTicked(content, id), isOpen: list.isOpen(id) };
          return <TickRow key={id} row={row} {...state} onToggle={list.toggle} onOpen={edit} />;
        }}
      />
      {list.canChooseType && (
        <SegmentedButtonGroup
          label="导入为"
          value={importType}
          options={types}
          enabled={!isBusy}
          onChange={type => list.chooseType(type)}
        />
      )}
      <footer className={styles.footer}>
        <Button disabled={isBusy} onClick={() => list.toggleAll()}>
          {list.areAllTicked ? '取消全选' : '全选'}
        </Button>
        {importType === 'events' ? (
          <CalendarSelector
            value={content.categoryId}
            onChange={id => list.chooseCalendar(id)}
            disabled={isBusy}
          />
        ) : (
          <TodoListPicker value={content.listId} onChange={id => list.chooseList(id)} disabled={isBusy} />
        )}
        <SaveButton saving={isWorking} disabled={isDone} onClick={() => void list.confirm()}>
          {isDone ? '已导入' : '确认'}
        </SaveButton>
      </footer>
    </article>
  );
}
