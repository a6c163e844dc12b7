/*
 * Holds an account and its lists as a value that is replaced rather than changed, and converts it
 * to and from a database row. Reading sets aside the lists that fail, and writing puts them back
 * into the same column, so saving an account does not lose what could not be understood.
 */
import { Enumeration, type MemberOf } from '../../app_state/enumeration.ts';
import {
  type Changes,
  changedFields,
  type FieldsOf,
  type StoredForm,
} from '../../base/record/record_fields.ts';
import { readEach, readStoredList, readText } from '../../base/text/stored_values.ts';
import type { SqlRow } from '../../platform/sqlite.ts';
import { TodoList } from './todo_list.ts';

/**
 * Rows store the position in this array, for example 2 for outlook. Moving or removing a name
 * would give stored accounts another type.
 */
export const TodoAccountType = new Enumeration('TodoAccountType', [
  'local',
  'iosReminder',
  'outlook',
  'other',
]);
type TodoAccountType = MemberOf<typeof TodoAccountType>;

type AccountFields = FieldsOf<TodoAccount>;
/** An account as a row. Lists that could not be read go back among the others. */
export type TodoAccountRow = StoredForm<AccountFields, 'unreadLists'>;

/** Where todo lists come from. */
export class TodoAccount {
  readonly id: string;
  readonly type: TodoAccountType;
  readonly displayName: string;
  readonly email: string | null;
  readonly lists: readonly TodoList[];
  readonly unreadLists: readonly unknown[];

  /**
   * Email becomes null and both arrays become empty when they are not given.
   */
  constructor(values: Changes<AccountFields> & Pick<AccountFields, 'id' | 'type' | 'displayName'>) {
    this.id = values.id;
    this.type = values.type;
    this.displayName = values.displayName;
    this.email = values.email ?? null;
    this.lists = values.lists ?? [];
    this.unreadLists = values.unreadLists ?? [];
  }

  copyWith(changes: Changes<AccountFields>): TodoAccount {
    return new TodoAccount(changedFields<AccountFields>(this, changes));
  }

  /**
   * Unread lists go behind the readable ones: home, damaged, work is written back as home, work,
   * damaged.
   */
  toMap(): TodoAccountRow {
    return {
      id: this.id,
      type: TodoAccountType.indexOf(this.type),
      displayName: this.displayName,
      email: this.email,
      lists: JSON.stringify([...this.lists.map(list => list.toMap()), ...this.unreadLists]),
    };
  }

  static fromJson(row: SqlRow): TodoAccount {
    const { id, displayName } = row;
    // Without an id and a name the whole row fails, whereas a damaged list costs only itself.
    if (typeof id !== 'string' || typeof displayName !== 'string') {
      throw new TypeError('A todo account needs id and name');
    }
    // A column that yields no list at all counts as an account without lists.
    const { values, unread } = readEach(readStoredList(row.lists) ?? [], TodoList.fromMap);
    if (unread.length > 0) console.error(`[TodoAccount] ${unread.length} lists of ${id} cannot be read`);
    const stored: AccountFields = {
      id,
      type: TodoAccountType.at(row.type),
      displayName,
      email: readText(row.email),
      lists: values,
      unreadLists: unread,
    };
    return new TodoAccount(stored);
  }
}
