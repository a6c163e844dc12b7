/*
 * Draws the steps from the card's content and passes each change to a step list that works on the
 * same card, so the component keeps no copy of the texts. The card is open for changes while it is
 * neither growing, working nor done; otherwise the fields are read-only and the controls for
 * single steps are gone. While steps are still coming, the footer is missing too, so nothing can
 * be stored half finished. Line breaks are taken out of what is typed or pasted, which keeps each
 * step to one line of text.
 */
import AddRounded from '@mui/icons-material/AddRounded';
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import DragIndicatorRounded from '@mui/icons-material/DragIndicatorRounded';
import RadioButtonUncheckedRounded from '@mui/icons-material/RadioButtonUncheckedRounded';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import { useContext, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { GrowingField } from '../../form_parts/fields/growing_field.tsx';
import { TodoListPicker } from '../../todos/lists/todo_list_picker.tsx';
import { SaveButton } from '../../ui_common/dialogs/save_button.tsx';
import { useDragToSort } from '../../ui_common/sorting/use_drag_to_sort.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { type BreakdownPlace, TaskBreakdownStepList } from './breakdown_card.ts';
import styles from './task_breakdown_card.module.css';

interface TaskBreakdownCardProps {
  readonly card: BreakdownPlace;
  /** Whether more steps are still to come. */
  readonly isGrowing?: boolean;
  readonly onStored: (todo: TodoItem) => void;
}

/** A task cut into steps, to change and to keep. */
export function TaskBreakdownCard({ card, isGrowing = false, onStored }: TaskBreakdownCardProps) {
  const services = useContext(ServicesContext);
  const { todo, isNew, steps, isDone = false } = card.content;
  // Built at the first render and kept, so it goes on working on the card it was given then. To
  // show another card, mount the component anew, for example with another key.
  const [list] = useState(() => new TaskBreakdownStepList(services, card));
  const rows = useRef<HTMLUListElement>(null);
  // Dragging reports positions in the list, while changing and removing a step go by its key.
  const drag = useDragToSort((from, to) => list.move(from, to));
  // The fields, the row buttons, the add button and the list picker all follow this one value, so
  // that nothing changes while the steps are being stored.
  const isOpen = !isDone && !isGrowing && !card.isWorking;

  function add() {
    // The new row must be in the document before it can be found. Without flushSync React could
    // render it later, and the focus would go to the row that was last before.
    flushSync(() => list.add());
    rows.current?.querySelector<HTMLElement>('li:last-child textarea')?.focus();
  }

  async function store() {
    const stored = await list.store();
    // A failed attempt gives null, and then the card stays as it is, with its steps, for another
    // try.
    if (stored) onStored(stored);
  }

  return (
    <article className={styles.card}>
      <strong className={styles.title}>任务分解：{todo.title}</strong>
      <ul ref={rows} className={styles.steps} aria-label="步骤">
        {steps.map(({ key, text }) => (
          <li key={key} className={styles.step}>
            <RadioButtonUncheckedRounded className={styles.mark} />
            <GrowingField
              className={styles.text}
              aria-label="步骤"
              placeholder="请输入步骤内容"
              readOnly={!isOpen}
              value={text}
              onChange={event => list.setText(key, event.target.value.replaceAll('\n', ''))}
            />
            {isOpen && (
              <>
                <IconButton
                  size="small"
                  aria-label={`删除${text}`}
                  title="删除"
                  onClick={() => list.remove(key)}
                >
                  <DeleteOutlineRounded />
                </IconButton>
                <IconButton size="small" aria-label="拖动排序" className={styles.handle} {...drag}>
                  <DragIndicatorRounded />
                </IconButton>
              </>
            )}
          </li>
        ))}
      </ul>
      {!isGrowing && (
        <footer className={styles.footer}>
          {!isDone && (
            <Button startIcon={<AddRounded />} disabled={!isOpen} onClick={add}>
              添加步骤
            </Button>
          )}
          {isNew && (
            <TodoListPicker
              value={todo.listId}
              onChange={id => list.chooseList(id)}
              width={120}
              height={32}
              disabled={!isOpen}
            />
          )}
          <SaveButton saving={card.isWorking} disabled={isDone} onClick={() => void store()}>
            {isDone ? '已导入' : '导入'}
          </SaveButton>
        </footer>
      )}
    </article>
  );
}
