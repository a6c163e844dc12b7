import type { Services } from '../../app_state/services.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { LabelEditor } from '../../ui_common/labels/label_editor.tsx';
import { todoAccountStoreKey } from '../store/todo_account_store.ts';
import { inboxListId, TodoList } from '../store/todo_list.ts';
import { deleteTodoListWithTodos } from './delete_todo_list.tsx';

/**
 * Opens the form of a list, or of a new one. Gives the id of the list that was made or changed; null when the user
 * turned away or deleted it.
 */
export function showTodoListEditor(
  services: Services,
  accountId: string,
  list?: TodoList,
): Promise<string | null> {
  const lists = services.get(todoAccountStoreKey);
  const isInbox = list?.id === inboxListId;
  const title = list ? '编辑清单' : '新建清单';
  return services.get(presenterKey).showAdaptiveFormSheet<string>(
    title,
    close => (
      <LabelEditor
        noun="清单"
        label={list}
        isNameFixed={isInbox}
        onSave={async (label, changes) => {
          const saved = list ?? new TodoList({ ...label, accountId });
          if (list) await lists.saveLists([list], stored => stored.copyWith(changes));
          else if (!(await lists.addList(saved))) throw new Error(`No account ${accountId}`);
          close(saved.id);
          return undefined;
        }}
        onDelete={
          list && !isInbox
            ? async () => {
                if (await deleteTodoListWithTodos(services, list)) close(null);
              }
            : undefined
        }
        onCancel={() => close(null)}
      />
    ),
    { asksWhenTyped: true },
  );
}
