import {
  type Changes,
  changedFields,
  type FieldsOf,
  type StoredForm,
} from '../../base/record/record_fields.ts';
import { compareTexts } from '../../base/text/compare_texts.ts';
import { isJsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';
import { syncFieldsToJson } from '../../events/model/sync_record.ts';
import { type NewLabel, readLabelFields, TodoLabel } from './todo_label.ts';

type ListFields = FieldsOf<TodoList>;

/** The account with the user's own lists, the only ones that go to the cloud. */
export const defaultTodoAccountId = 'default_todo_account';
/** The list of all todos that have no other. */
export const inboxListId = 'inbox';

const defaultColor = 0xff2196f3;

export class TodoList extends TodoLabel {
  readonly accountId: string;
  /** The id or cloud id of the list above. */
  readonly parentId: string | null;

  constructor(values: NewLabel<ListFields>) {
    super(values);
    this.accountId = values.accountId ?? defaultTodoAccountId;
    this.parentId = values.parentId ?? null;
  }

  copyWith(changes: Changes<ListFields>): TodoList {
    return new TodoList(changedFields<ListFields>(this, changes));
  }

  toMap(): StoredForm<ListFields> {
    return {
      accountId: this.accountId,
      id: this.id,
      cloudId: this.cloudId,
      name: this.name,
      sortOrder: this.sortOrder,
      parentId: this.parentId,
      color: this.color,
      isSystem: this.isSystem,
      unknownCloudFields: this.unknownCloudFields && JSON.stringify(this.unknownCloudFields),
      ...syncFieldsToJson(this),
    };
  }

  static fromMap(json: unknown): TodoList {
    if (!isJsonObject(json)) throw new TypeError('A todo list is stored as an object');
    const stored: ListFields = {
      accountId: textForm(json.accountId) ?? defaultTodoAccountId,
      parentId: textForm(json.parentId),
      ...readLabelFields(json, defaultColor),
    };
    return new TodoList(stored);
  }
}

/** Whether the list can never be deleted: the inbox takes whatever has no list. */
export function isProtectedTodoList({ accountId, id }: Pick<TodoList, 'accountId' | 'id'>): boolean {
  return accountId === defaultTodoAccountId && id === inboxListId;
}

export function isUploadableTodoList({ accountId, isSystem }: TodoList): boolean {
  return accountId === defaultTodoAccountId && !isSystem;
}

export function compareTodoLists(a: TodoList, b: TodoList): number {
  return a.sortOrder - b.sortOrder || compareTexts(a.cloudIdOrId(), b.cloudIdOrId());
}
