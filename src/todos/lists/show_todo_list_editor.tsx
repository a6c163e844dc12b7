import type { Services } from '../../app_state/services.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { LabelEditor } from '../../ui_common/labels/label_editor.tsx';
import { todoAccountStoreKey } from '../store/todo_account_store.ts';
import { TodoList } from '../store/todo_list.ts';

/** For a new list. Gives its id; null when the user turned away. */
export function showTodoListEditor(services: Services, accountId: string): Promise<string | null> {
  return services.get(presenterKey).showAdaptiveFormSheet<string>('新建清单', close => (
    <LabelEditor
      noun="清单"
      onSave={async label => {
        const list = new TodoList({ ...label, accountId });
        if (!(await services.get(todoAccountStoreKey).addList(list)))
          throw new Error(`No account ${accountId}`);
        close(list.id);
        return undefined;
      }}
      onCancel={() => close(null)}
    />
  ));
}
