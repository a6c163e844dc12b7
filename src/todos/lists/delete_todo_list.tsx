import Button from '@mui/material/Button';
import RadioGroup from '@mui/material/RadioGroup';
import { useState } from 'react';
import type { Services } from '../../app_state/services.ts';
import { DestructiveTitle } from '../../ui_common/dialogs/confirm_dialog.tsx';
import { DialogButtons } from '../../ui_common/dialogs/dialog_buttons.tsx';
import { type Close, presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { cssColor } from '../../ui_common/look/color.ts';
import { RadioRow } from '../../ui_common/rows/radio_row.tsx';
import { DropdownField } from '../../ui_common/segments/dropdown_field.tsx';
import { todoAccountStoreKey } from '../store/todo_account_store.ts';
import { inboxListId, type TodoList } from '../store/todo_list.ts';
import styles from './delete_todo_list.module.css';
import { deleteListAndMoveTodos, type TodosOfList, todosOfList } from './delete_todo_list.ts';

/** Asks what becomes of the todos in a list, and deletes it. False when it is still there. */
export async function deleteTodoListWithTodos(services: Services, list: TodoList): Promise<boolean> {
  const answer = await askAboutTodos(services, list);
  // False covers both a user who backed out and a deletion that failed.
  return answer !== null && deleteListAndMoveTodos(services, list, answer);
}

async function askAboutTodos(services: Services, list: TodoList): Promise<TodosOfList | null> {
  const presenter = services.get(presenterKey);
  const ids = new Set(todosOfList(services, list).map(({ id }) => id));
  const count = ids.size;
  const { name } = list;
  if (count === 0) {
    const isSure = await presenter.showDeleteConfirmDialog(`确定要删除清单「${name}」吗？`, '删除清单');
    return isSure ? { targetId: inboxListId } : null;
  }
  const account = services.get(todoAccountStoreKey).findTodoAccount(list.accountId);
  const targets = account?.lists.filter(({ id }) => id !== list.id) ?? [];
  const title = `删除清单「${name}」`;
  const answer = await presenter.showSharedDialog<TodosOfList>(
    title,
    close => <TodosOfListChooser ids={ids} targets={targets} close={close} />,
    { width: 400, header: () => <DestructiveTitle title={title} /> },
  );
  // Moving loses nothing, so it goes ahead without another question.
  if (answer === null || 'targetId' in answer) return answer;
  const message = `将永久删除「${name}」下的 ${count} 条待办，此操作不可撤销。`;
  return (await presenter.showDeleteConfirmDialog(message, '确认删除待办')) ? answer : null;
}

interface TodosOfListChooserProps {
  readonly ids: ReadonlySet<string>;
  readonly targets: readonly TodoList[];
  readonly close: Close<TodosOfList>;
}

function TodosOfListChooser({ ids, targets, close }: TodosOfListChooserProps) {
  // The inbox is preselected where the account has one, otherwise the first list. With no targets
  // this is undefined: the row for moving is left out and isMoving starts as false.
  const first = targets.find(({ id }) => id === inboxListId) ?? targets[0];
  const [target, setTarget] = useState(first);
  const [isMoving, setMoving] = useState(first !== undefined);
  // Compared by identity, which works because target is always taken from this same array.
  const entries = targets.map(list => ({ value: list, label: list.name, selected: list === target }));
  return (
    <>
      <p className={styles.question}>此清单下有 {ids.size} 条待办，请选择如何处理：</p>
      <RadioGroup aria-label="如何处理待办">
        {target && (
          <div className={styles.move}>
            <RadioRow title="移动到" selected={isMoving} onChange={() => setMoving(true)} />
            <DropdownField
              label={target.name}
              semanticLabel={`移动到，${target.name}`}
              dotColor={cssColor(target.color)}
              choices={[{ entries }]}
              onChange={setTarget}
              height={34}
              maxLines={1}
              minWidth={140}
              maxWidth={180}
              disabled={!isMoving}
            />
          </div>
        )}
        <RadioRow
          title={<span className={styles.delete}>删除所有待办</span>}
          selected={!isMoving}
          onChange={() => setMoving(false)}
        />
      </RadioGroup>
      <DialogButtons>
        <Button onClick={() => close(null)}>取消</Button>
        <Button
          variant="contained"
          color="error"
          onClick={() => close(isMoving && target ? { targetId: target.id } : { deletedIds: ids })}
        >
          确定
        </Button>
      </DialogButtons>
    </>
  );
}
