import type { DataStore } from '../../app_state/data_store.ts';
import type { ChangeEffects, RecordChange } from '../../app_state/effects.ts';
import { ServiceKey } from '../../app_state/services.ts';
import { RevisionCounter } from '../../base/change/change_notifier.ts';
import type { ChangeOptions } from '../../events/store/event_edit.ts';
import type { Device } from '../../platform/device.ts';
import { type ItemChange, PlainEdit, withChanges } from '../../storage/item_edit.ts';
import { type RecordKind, RecordStore } from '../../storage/record_store.ts';
import { StoredRecords } from '../../storage/stored_records.ts';
import { defaultTodoLists, withDefaultLists } from './default_lists.ts';
import type { TodoAccount } from './todo_account.ts';
import { TodoAccountDatabase } from './todo_account_database.ts';
import { indexLabels, labelMarks, nextSortOrder } from './todo_label.ts';
import {
  compareTodoLists,
  defaultTodoAccountId,
  isProtectedTodoList,
  isUploadableTodoList,
  type TodoList,
} from './todo_list.ts';

/** Names a list. Lists of two accounts may have the same id. */
type ListId = Pick<TodoList, 'accountId' | 'id'>;

/** All todo accounts with their lists. Memory follows when the database has a change; one that fails changes nothing. */
export class TodoAccountStore extends StoredRecords implements DataStore {
  readonly label = 'TodoAccountStore';
  readonly contents = { 'todo_accounts.db': '待办清单' };
  /** Rises with every change of a list. */
  readonly revision = new RevisionCounter();

  private accountsById: ReadonlyMap<string, TodoAccount> = new Map();
  private lists: readonly TodoList[] = [];
  private listsById: ReadonlyMap<string, TodoList> = new Map();
  private hasRead = false;
  private readonly database: TodoAccountDatabase;
  protected readonly store: RecordStore<PlainEdit<TodoList>>;

  constructor(
    private readonly device: Pick<Device, 'databases' | 'clock'>,
    effects: ChangeEffects,
  ) {
    super();
    this.database = new TodoAccountDatabase(device.databases);
    this.store = new RecordStore(this.kind(), { effects });
    this.replaceAll(withDefaultLists([], device.clock.now));
  }

  /** Whether the stored accounts are read. Until then, only the lists that everybody has are shown. */
  override get isLoaded(): boolean {
    return this.hasRead;
  }

  get accounts(): readonly TodoAccount[] {
    return [...this.accountsById.values()];
  }

  /** All lists, in the order in which they are shown. */
  get allTodoLists(): readonly TodoList[] {
    return this.lists;
  }

  /** The lists with which a new device begins. */
  get starters(): readonly TodoList[] {
    return defaultTodoLists(this.device.clock.now);
  }

  findTodoAccount(id: string): TodoAccount | null {
    return this.accountsById.get(id) ?? null;
  }

  /** Finds a list by its id, else by its cloud id. Fast enough to ask for every row. */
  findTodoList(id: string): TodoList | null {
    return this.listsById.get(id) ?? null;
  }

  /** Adds a list; a new one of the user's comes last. False when there is no such account, or such a list already. */
  addList(list: TodoList, options: ChangeOptions = {}): Promise<boolean> {
    const { sync = true, touch = true } = options;
    return this.store.change(edit => {
      if (!this.findTodoAccount(list.accountId) || this.stored(listKey(list))) return false;
      const { now } = this.device.clock;
      const added = list.copyWith({
        ...labelMarks(options, now),
        createdAt: touch ? now : undefined,
        sortOrder: sync ? nextSortOrder(this.lists) : undefined,
      });
      edit.put(listKey(added), added, options);
      return true;
    });
  }

  /** Changes these lists as they are now, all or none. One that the function gives back as it is stays untouched. */
  saveLists(
    lists: readonly ListId[],
    change: (list: TodoList) => TodoList,
    options: ChangeOptions = {},
  ): Promise<void> {
    return this.store.change(edit => {
      const marks = labelMarks(options, this.device.clock.now);
      for (const { accountId, id } of lists) {
        const key = listKey({ accountId, id });
        const list = this.stored(key);
        const changed = list && change(list);
        if (changed && changed !== list)
          edit.put(key, changed.copyWith({ ...marks, accountId, id }), options);
      }
    });
  }

  /**
   * Called when the user has put todos into these lists. Those that came with the app go to the cloud now: nobody who
   * has them empty on another device takes them away then.
   */
  async markListsUsed(ids: Iterable<string>): Promise<void> {
    const used = new Set([...ids].flatMap(id => this.findTodoList(id) ?? []));
    const untouched = [...used].filter(list => list.isSystem && !isProtectedTodoList(list));
    if (untouched.length > 0) await this.saveLists(untouched, list => list.copyWith({}));
  }

  /**
   * Deletes a list. The lists below it move up to where it stood; its todos keep its id. False when there is no such
   * list, and for the inbox.
   */
  deleteList(listId: ListId, options: ChangeOptions = {}): Promise<boolean> {
    return this.store.change(edit => {
      const deleted = this.stored(listKey(listId));
      if (!deleted || isProtectedTodoList(deleted)) return false;
      edit.put(listKey(deleted), null, options);
      const { accountId, id, parentId } = deleted;
      const marks = labelMarks(options, this.device.clock.now);
      for (const list of this.findTodoAccount(accountId)?.lists ?? []) {
        const isBelow = list.parentId === id || list.parentId === deleted.cloudIdOrId();
        if (isBelow && list !== deleted)
          edit.put(listKey(list), list.copyWith({ ...marks, parentId }), options);
      }
      return true;
    });
  }

  /** Makes changes that belong together: all are stored or none. `listKey` names a list there. */
  change<T>(work: (edit: PlainEdit<TodoList>) => T): Promise<T> {
    return this.store.change(work);
  }

  private kind(): RecordKind<PlainEdit<TodoList>> {
    const { database } = this;
    return {
      kind: 'todoList',
      label: this.label,
      untold: database.untold,
      read: () => this.readStored(),
      newEdit: () => new PlainEdit(key => this.stored(key)),
      changesToTell: ({ changes }) => changes.flatMap(listsToTell),
      write: ({ changes }, statements) => database.saveAccounts(this.changedAccounts(changes), statements),
      show: ({ changes }) => {
        const changed = this.changedAccounts(changes);
        this.replaceAll(this.accounts.map(account => changed.find(({ id }) => id === account.id) ?? account));
      },
    };
  }

  private async readStored(): Promise<void> {
    const { accounts, unreadIds } = await this.database.readAccounts();
    const complete = withDefaultLists(accounts, this.device.clock.now);
    const mended = complete.filter(account => !accounts.includes(account) && !unreadIds.has(account.id));
    if (mended.length > 0) {
      // Where that fails, the next start mends them again.
      await this.database.saveAccounts(mended).catch(error => console.error('[TodoAccountStore]', error));
    }
    this.hasRead = true;
    this.replaceAll(complete);
  }

  private stored(key: string): TodoList | undefined {
    return this.lists.find(list => listKey(list) === key);
  }

  /** The accounts of these lists, with the changes. */
  private changedAccounts(changes: readonly ItemChange<TodoList>[]): readonly TodoAccount[] {
    return this.accounts.flatMap(account => {
      const own = changes.filter(({ before, after }) => (after ?? before)?.accountId === account.id);
      return own.length > 0 ? account.copyWith({ lists: withChanges(account.lists, own) }) : [];
    });
  }

  private replaceAll(accounts: readonly TodoAccount[]): void {
    this.accountsById = new Map(accounts.map(account => [account.id, account]));
    this.lists = accounts.flatMap(({ lists }) => lists).sort(compareTodoLists);
    this.listsById = indexLabels(this.lists);
    this.revision.increment();
  }
}

/** The key of a list. For the user's own lists it is their plain id, by which the cloud knows them. */
export function listKey({ accountId, id }: ListId): string {
  return accountId === defaultTodoAccountId ? id : `${accountId}/${id}`;
}

/**
 * The changes that the cloud has to hear of. It takes the user's own lists, and one that came with the app once it is
 * changed or deleted.
 */
function listsToTell({ id, before, after, sync }: ItemChange<TodoList>): readonly RecordChange[] {
  const record = (after ?? before)?.copyWith({ isSystem: false });
  if (!sync || !record || !isUploadableTodoList(record)) return [];
  const operation = !after ? 'delete' : after.remoteId === '' ? 'create' : 'update';
  return [{ kind: 'todoList', operation, id, record, previous: before }];
}

export const todoAccountStoreKey = new ServiceKey<TodoAccountStore>('todoAccountStore');
