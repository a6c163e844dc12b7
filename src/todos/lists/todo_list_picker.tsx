import AddRounded from '@mui/icons-material/AddRounded';
import { useContext } from 'react';
import { labelEntry } from '../../ui_common/labels/label_entry.tsx';
import { cssColor } from '../../ui_common/look/color.ts';
import type { MenuSection } from '../../ui_common/menus/menu_section.ts';
import { DropdownField } from '../../ui_common/segments/dropdown_field.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import type { TodoAccount } from '../store/todo_account.ts';
import { todoAccountStoreKey } from '../store/todo_account_store.ts';
import { inboxListId } from '../store/todo_list.ts';
import { showTodoListEditor } from './show_todo_list_editor.tsx';

interface TodoListPickerProps {
  /** The id of the chosen list. */
  readonly value: string;
  /**
   * Called only with an id that differs from value, and not when the editor was cancelled.
   */
  readonly onChange: (listId: string) => void;
  readonly width?: number;
  readonly height?: number;
  readonly disabled?: boolean;
}

/** The field of a form for the list of a todo. A list made there is chosen. */
export function TodoListPicker({
  value,
  onChange,
  width = 100,
  height = 28,
  disabled = false,
}: TodoListPickerProps) {
  const services = useContext(ServicesContext);
  const accounts = services.get(todoAccountStoreKey);
  // Renders again when the lists change, so that a renamed or newly made list shows up.
  useNotifier(accounts.revision);
  // A todo without a list, or with one that is gone, is in the inbox.
  const chosen = accounts.findTodoList(value) ?? accounts.findTodoList(inboxListId);

  async function choose({ listId, accountId }: ListChoice) {
    const id = listId ?? (await showTodoListEditor(services, accountId));
    // Compared with value, not with the list on display. If value names a list that is gone, the
    // inbox is shown, and picking the inbox still reports its id and so repairs the value.
    if (id !== null && id !== value) onChange(id);
  }

  return (
    <DropdownField
      label={chosen?.name ?? ''}
      semanticLabel={`选择待办清单，${chosen?.name ?? ''}`}
      choices={accounts.accounts.flatMap(account => listSection(account, chosen?.id))}
      onChange={choose}
      menuWidth={180}
      minWidth={width}
      maxWidth={width}
      maxLines={1}
      height={height}
      disabled={disabled}
      {...(chosen && { dotColor: cssColor(chosen.color) })}
    />
  );
}

interface ListChoice {
  /** Null: a new list in this account. */
  readonly listId: string | null;
  readonly accountId: string;
}

function listSection(account: TodoAccount, chosenId: string | undefined): readonly MenuSection<ListChoice>[] {
  const { id: accountId, displayName, lists } = account;
  // An account without lists gets no section, and so no entry for making a list either.
  if (lists.length === 0) return [];
  const entries = lists.map(list =>
    labelEntry<ListChoice>({ listId: list.id, accountId }, list, list.id === chosenId),
  );
  const create = { value: { listId: null, accountId }, label: '新建清单', icon: AddRounded };
  return [{ title: displayName, entries: [...entries, create] }];
}
