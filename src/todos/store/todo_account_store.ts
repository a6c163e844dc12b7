import type { DataStore } from '../../app_state/data_store.ts';
import type { ChangeEffects } from '../../app_state/effects.ts';
import { ServiceKey } from '../../app_state/services.ts';
import { RevisionCounter } from '../../base/change/change_notifier.ts';
import type { ChangeOptions } from '../../events/store/event_edit.ts';
import type { Device } from '../../platform/device.ts';
import { StoreQueue } from '../../storage/store_queue.ts';
import { withDefaultLists } from './default_lists.ts';
import { queueSaved } from './queue_labels.ts';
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

/** Lists of two accounts may have the same id. */
type ListId = Pick<TodoList, 'accountId' | 'id'>;

/** All todo accounts with their lists. Memory follows when the database has a change; one that fails changes nothing. */
export class TodoAccountStore implements DataStore {
  readonly label = 'TodoAccountStore';
  /** Rises with every change of a list. */
  readonly revision = new RevisionCounter();

  private accountsById: ReadonlyMap<string, TodoAccount> = new Map();
  private lists: readonly TodoList[] = [];
  private listsById: ReadonlyMap<string, TodoList> = new Map();
  /** Of stored accounts that could not be read. They make room for the first change. */
  private unreadIds: ReadonlySet<string> = new Set();
  private hasRead = false;
  private readonly database: TodoAccountDatabase;
  private readonly changes: StoreQueue;

  constructor(
    private readonly device: Pick<Device, 'databases' | 'clock'>,
    private readonly effects: ChangeEffects,
  ) {
    this.database = new TodoAccountDatabase(device.databases);
    this.changes = new StoreQueue(this.label, () => this.readStored(), effects);
    this.replaceAll(withDefaultLists([], device.clock.now));
  }

  /** Until the stored accounts are read, only the lists that everybody has are shown. */
  get isLoaded(): boolean {
    return this.hasRead;
  }

  get accounts(): readonly TodoAccount[] {
    return [...this.accountsById.values()];
  }

  /** In the order they are shown. */
  get allTodoLists(): readonly TodoList[] {
    return this.lists;
  }

  findTodoAccount(id: string): TodoAccount | null {
    return this.accountsById.get(id) ?? null;
  }

  /** By id, else by cloud id. Fast enough to ask for every row. */
  findTodoList(id: string): TodoList | null {
    return this.listsById.get(id) ?? null;
  }

  load(): Promise<void> {
    return this.changes.load();
  }

  finishWrites(): Promise<void> {
    return this.changes.finishWrites();
  }

  /** A new list of the user's comes last. False when there is no such account, or such a list already. */
  addList(list: TodoList, options: ChangeOptions = {}): Promise<boolean> {
    const { sync = true, touch = true } = options;
    return this.changes.run(async () => {
      const account = this.findTodoAccount(list.accountId);
      if (!account || account.lists.some(({ id }) => id === list.id)) return false;
      const { now } = this.device.clock;
      const added = list.copyWith({
        ...labelMarks(options, now),
        createdAt: touch ? now : undefined,
        sortOrder: sync ? nextSortOrder(this.lists) : undefined,
      });
      await this.save([account.copyWith({ lists: [...account.lists, added] })]);
      if (sync) await this.queueSaved([added]);
      return true;
    });
  }

  /** Changes these lists as they are now, all or none. One that the function gives back as it is stays untouched. */
  saveLists(
    lists: readonly ListId[],
    change: (list: TodoList) => TodoList,
    options: ChangeOptions = {},
  ): Promise<void> {
    return this.changes.run(async () => {
      const marks = labelMarks(options, this.device.clock.now);
      const saved: TodoList[] = [];
      const changeIfMeant = (list: TodoList) => {
        const { accountId, id } = list;
        const isMeant = lists.some(meant => meant.accountId === accountId && meant.id === id);
        const changed = isMeant ? change(list) : list;
        if (changed === list) return list;
        const marked = changed.copyWith({ ...marks, accountId, id });
        saved.push(marked);
        return marked;
      };
      const accounts = this.accounts.map(account =>
        account.copyWith({ lists: account.lists.map(changeIfMeant) }),
      );
      await this.save(accounts.filter(({ id }) => saved.some(({ accountId }) => accountId === id)));
      if (options.sync !== false) await this.queueSaved(saved);
    });
  }

  /**
   * The lists below it move up to where it stood; its todos keep its id. False when there is no such list, and for the
   * inbox.
   */
  deleteList({ accountId, id }: ListId, options: ChangeOptions = {}): Promise<boolean> {
    const { sync = true } = options;
    return this.changes.run(async () => {
      const account = this.findTodoAccount(accountId);
      const deleted = account?.lists.find(list => list.id === id);
      if (!account || !deleted || isProtectedTodoList(deleted)) return false;
      const marks = labelMarks(options, this.device.clock.now);
      const moved: TodoList[] = [];
      const lists = account.lists.flatMap(list => {
        if (list === deleted) return [];
        if (list.parentId !== id && list.parentId !== deleted.cloudIdOrId()) return list;
        const child = list.copyWith({ ...marks, parentId: deleted.parentId });
        moved.push(child);
        return child;
      });
      // Before it goes: what is deleted here alone would come back from the cloud.
      if (sync && accountId === defaultTodoAccountId) {
        const record = deleted.copyWith({ isSystem: false });
        await this.effects.queue([{ kind: 'todoList', operation: 'delete', record }]);
      }
      await this.save([account.copyWith({ lists })]);
      if (sync) await this.queueSaved(moved);
      return true;
    });
  }

  private async readStored(): Promise<void> {
    const { accounts, unreadIds } = await this.database.readAccounts();
    const complete = withDefaultLists(accounts, this.device.clock.now);
    const mended = complete.filter(account => !accounts.includes(account) && !unreadIds.has(account.id));
    if (mended.length > 0) {
      // Where that fails, the next start mends them again.
      await this.database.saveAccounts(mended).catch(error => console.error('[TodoAccountStore]', error));
    }
    this.unreadIds = unreadIds;
    this.hasRead = true;
    this.replaceAll(complete);
  }

  private async save(changed: readonly TodoAccount[]): Promise<void> {
    if (changed.length === 0) return;
    const replaced = changed.map(({ id }) => id).filter(id => this.unreadIds.has(id));
    await this.database.saveAccounts(changed, replaced);
    this.unreadIds = new Set([...this.unreadIds].filter(id => !replaced.includes(id)));
    const accounts = new Map(this.accountsById);
    for (const account of changed) accounts.set(account.id, account);
    this.replaceAll([...accounts.values()]);
  }

  private replaceAll(accounts: readonly TodoAccount[]): void {
    this.accountsById = new Map(accounts.map(account => [account.id, account]));
    this.lists = accounts.flatMap(({ lists }) => lists).sort(compareTodoLists);
    this.listsById = indexLabels(this.lists);
    this.revision.increment();
  }

  private queueSaved(lists: readonly TodoList[]): Promise<void> {
    return queueSaved(this.effects, 'todoList', lists.filter(isUploadableTodoList));
  }
}

export const todoAccountStoreKey = new ServiceKey<TodoAccountStore>('todoAccountStore');
