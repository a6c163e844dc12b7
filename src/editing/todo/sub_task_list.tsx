import CheckCircleRounded from '@mui/icons-material/CheckCircleRounded';
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import DragIndicatorRounded from '@mui/icons-material/DragIndicatorRounded';
import RadioButtonUncheckedRounded from '@mui/icons-material/RadioButtonUncheckedRounded';
import IconButton from '@mui/material/IconButton';
import { type ReactNode, type Ref, useLayoutEffect, useRef } from 'react';
import { isEnter } from '../../ui_common/keyboard/enter_key.ts';
import { useDragToSort } from '../../ui_common/sorting/use_drag_to_sort.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import styles from './sub_task_list.module.css';
import type { SubTask } from './sub_tasks.ts';
import type { TodoFormState } from './todo_form.ts';

/**
 * Names the field for the next sub-task, and is also the placeholder of a row whose text was
 * emptied.
 */
const hint = '添加子任务，回车保存';

interface SubTaskListProps {
  readonly form: TodoFormState;
  /** The field for the next sub-task. */
  readonly field: Ref<HTMLInputElement>;
  /**
   * The rows become inert, but the field is only read-only and so can keep the focus.
   */
  readonly readOnly: boolean;
  /** What stands above the sub-tasks. */
  readonly children?: ReactNode;
}

/** The sub-tasks, and below them the field for the next one. */
export function SubTaskList({ form, field, readOnly, children }: SubTaskListProps) {
  const { subTasks } = form;
  const rows = useNotifier(form.revision, () => subTasks.rows);
  const newText = useNotifier(form.revision, () => subTasks.newText);
  // Nothing of a new todo is done yet, and everything of a completed one.
  const canTick = useNotifier(form.revision, () => !form.isNew && !form.isCompleted);
  const list = useRef<HTMLUListElement>(null);
  // The number of rows at the last layout, kept in a ref because changing it must not cause a
  // render.
  const count = useRef(rows.length);
  // Both places are counted in the list as it is shown, which is the order of subTasks.rows.
  const drag = useDragToSort((from, to) => subTasks.move(from, to));

  // Scrolls to a new sub-task.
  useLayoutEffect(() => {
    // Only growth scrolls: from 3 rows to 4 it goes to the end, while an edit, a move or a removal
    // leaves the list where it is. A layout effect does this before the browser paints, so no jump
    // is seen.
    if (rows.length > count.current) list.current?.scrollTo({ top: list.current.scrollHeight });
    // Set after a removal too. If 4 stayed here when a row was removed, going from 3 back to 4
    // would not scroll.
    count.current = rows.length;
  }, [rows]);

  return (
    <div className={styles.subTasks}>
      {children}
      <ul ref={list} aria-label="子任务" inert={readOnly}>
        {rows.map(row => (
          <li key={row.key} className={styles.row}>
            <Row form={form} row={row} canTick={canTick} />
            <IconButton size="small" aria-label="拖动排序" className={styles.handle} {...drag}>
              <DragIndicatorRounded />
            </IconButton>
          </li>
        ))}
      </ul>
      <div className={styles.row}>
        <RadioButtonUncheckedRounded className={styles.next} />
        <input
          ref={field}
          readOnly={readOnly}
          aria-label={hint}
          placeholder={hint}
          enterKeyHint="next"
          value={newText}
          onChange={event => subTasks.setNewText(event.target.value)}
          onKeyDown={event => {
            if (!isEnter(event)) return;
            // Keeps the browser from acting on Enter itself, such as sending a form around the
            // field.
            event.preventDefault();
            form.addSubTask();
          }}
        />
      </div>
    </div>
  );
}

interface RowProps {
  readonly form: TodoFormState;
  readonly row: SubTask;
  readonly canTick: boolean;
}

/**
 * One sub-task. Changes name it by its key and not by its place, so they reach the right row after
 * it was moved.
 */
function Row({ form, row: { key, item }, canTick }: RowProps) {
  const { subTasks } = form;
  const Icon = item.isCompleted ? CheckCircleRounded : RadioButtonUncheckedRounded;
  return (
    <>
      <IconButton
        role="checkbox"
        size="small"
        aria-checked={item.isCompleted}
        aria-label={item.content}
        disabled={!canTick}
        className={`${styles.tick} ${item.isCompleted ? styles.done : ''}`}
        onClick={() => form.toggleSubTask(key)}
      >
        <Icon />
      </IconButton>
      <input
        aria-label="子任务"
        placeholder={hint}
        value={item.content}
        onChange={event => subTasks.setText(key, event.target.value)}
        onKeyDown={event => {
          if (!isEnter(event)) return;
          event.preventDefault();
          // Enter trims the text, so " milk " becomes "milk". A blank text is left as it is: the
          // row stays in the form, and itemsAt leaves it out of what is stored.
          if (item.content.trim() !== '') subTasks.setText(key, item.content.trim());
        }}
      />
      <IconButton size="small" aria-label={`删除${item.content}`} onClick={() => subTasks.remove(key)}>
        <DeleteOutlineRounded />
      </IconButton>
    </>
  );
}
