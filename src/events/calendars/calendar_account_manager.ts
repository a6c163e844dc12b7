import type { DataStore } from '../../app_state/data_store.ts';
import type { ChangeEffects, RecordChange } from '../../app_state/effects.ts';
import { ServiceKey } from '../../app_state/services.ts';
import { RevisionCounter } from '../../base/change/change_notifier.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { Device } from '../../platform/device.ts';
import { StoreQueue } from '../../storage/store_queue.ts';
import { AccountDatabase } from './account_database.ts';
import { withBuiltInAccounts } from './built_in_accounts.ts';
import {
  defaultAccountId,
  isBuiltInAccountId,
  normalizeBuiltInFlags,
  ownerOfBuiltIn,
} from './built_in_calendars.ts';
import type { CalendarAccount } from './calendar_account.ts';
import type { CalendarCategory, CategoryChanges } from './calendar_category.ts';
import { DeletedCategories } from './deleted_categories.ts';

type DataPorts = Pick<Device, 'databases' | 'secrets' | 'preferences' | 'clock'>;

/**
 * All calendar accounts with their calendars. Changes run one after the other on the accounts as they are stored then;
 * memory follows when the database has them, and a change that cannot be stored fails and changes nothing.
 */
export class CalendarAccountManager implements DataStore {
  readonly label = 'CalendarAccountManager';
  readonly contents = { 'accounts.db': '日历列表' };
  /** Rises when screens have something else to show. The state of a sync is nothing to show. */
  readonly revision = new RevisionCounter();
  readonly deletedCategories: DeletedCategories;
  /** Ids of accounts that are being deleted. Whoever fetches from one of them stops. */
  readonly accountsBeingDeleted = new Set<string>();

  /** Whether calendars may be missing: something of what was stored could not be read, or nothing was there. */
  missesCategories = false;
  private accountsById: ReadonlyMap<string, CalendarAccount> = new Map();
  private categoriesById: ReadonlyMap<string, CalendarCategory> = new Map();
  /** Ids of stored accounts that could not be read. Nothing may be written over them. */
  private unreadIds: ReadonlySet<string> = new Set();
  private readonly database: AccountDatabase;
  private readonly changes: StoreQueue;

  constructor(
    private readonly device: DataPorts,
    private readonly effects: ChangeEffects,
  ) {
    this.database = new AccountDatabase(device.databases, device.secrets);
    this.changes = new StoreQueue(this.label, () => this.readStored(), effects);
    this.deletedCategories = new DeletedCategories(device.preferences);
    this.replaceAll(withBuiltInAccounts([], this.unreadIds, device.clock.now));
  }

  /** Whether the stored accounts are read. Until then, only the built-in ones are shown. */
  get isLoaded(): boolean {
    return this.changes.isLoaded;
  }

  /** All accounts, the built-in ones first. */
  get accounts(): readonly CalendarAccount[] {
    return [...this.accountsById.values()];
  }

  get allCalendarCategories(): readonly CalendarCategory[] {
    return this.accounts.flatMap(account => account.calendars);
  }

  findAccount(id: string): CalendarAccount | null {
    return this.accountsById.get(id) ?? null;
  }

  /** Finds a calendar, in one account or in all. Fast enough to ask for every item of a month. */
  findCalendarCategory(id: string, accountId?: string): CalendarCategory | null {
    if (accountId === undefined) return this.categoriesById.get(id) ?? null;
    return this.findAccount(accountId)?.calendars.find(category => category.id === id) ?? null;
  }

  /** The account of a calendar. Null when the calendar is gone. */
  accountOf(categoryId: string): CalendarAccount | null {
    return this.findAccount(this.findCalendarCategory(categoryId)?.accountId ?? '');
  }

  /** Reads the stored accounts. Where this fails, nothing can be changed; the next change tries again. */
  load(): Promise<void> {
    return this.changes.load();
  }

  finishWrites(): Promise<void> {
    return this.changes.finishWrites();
  }

  /**
   * Adds calendars that events still name, though nothing of them could be read. They stand in the user's own account,
   * and what was unreadable no longer keeps accounts from being changed.
   */
  async recoverCategories(categories: readonly CalendarCategory[]): Promise<void> {
    await this.changes.run(async () => {
      const changed = this.accounts.filter(({ id }) => this.unreadIds.has(id) || id === defaultAccountId);
      const accounts = changed.map(account =>
        account.id === defaultAccountId
          ? account.copyWith({ calendars: [...account.calendars, ...categories] })
          : account,
      );
      await this.database.saveAccounts(accounts, this.unreadIds);
      this.unreadIds = new Set();
      this.missesCategories = false;
      this.replaceAll(this.accounts.map(account => accounts.find(({ id }) => id === account.id) ?? account));
      this.announce();
      await this.queueCategories(categories, []);
    });
  }

  /** Fails where the account could not be read: what is shown then is not what the user has. */
  requireStored(accountId: string): Promise<void> {
    return this.changes.run(async () => this.checkRead(accountId));
  }

  /** Adds an account, or replaces the one of the same id. */
  addAccount(account: CalendarAccount): Promise<void> {
    return this.changes.run(() => this.save([account]));
  }

  /** Stores what was found at a server or typed into the account's form. Nothing of it is sent to the cloud. */
  updateAccount(id: string, change: (account: CalendarAccount) => CalendarAccount): Promise<void> {
    return this.changes.run(async () => {
      if (this.accountsBeingDeleted.has(id)) {
        console.info(`skip updateAccount for deleting account: ${id}`);
        return;
      }
      const account = this.findAccount(id);
      if (!account) throw new RangeError(`Account with id ${id} not found`);
      await this.save([change(account)]);
    });
  }

  /**
   * Changes calendars of any accounts at once, and sends nothing. One that was deleted and comes back no longer counts
   * as deleted.
   */
  changeCategories(
    change: (stored: readonly CalendarCategory[], now: DateTime) => readonly CalendarCategory[],
  ): Promise<void> {
    return this.changes.run(async () => {
      const stored = new Set(this.allCalendarCategories);
      const changed = change([...stored], this.device.clock.now);
      for (const category of changed) {
        if (!stored.has(category)) await this.deletedCategories.clearCategoryDeletionMarks(category);
      }
      const accounts = this.accounts.flatMap(account => {
        const calendars = changed.filter(({ accountId }) => accountId === account.id);
        const isSame =
          calendars.length === account.calendars.length &&
          calendars.every((category, place) => category === account.calendars[place]);
        return isSame ? [] : account.copyWith({ calendars });
      });
      await this.save(accounts);
    });
  }

  /** Removes only the account itself. `CalendarDeleter.deleteAccount` deletes its events, too. */
  removeAccount(id: string): Promise<void> {
    return this.changes.run(async () => {
      await this.database.deleteAccount(id);
      this.replaceAll(this.accounts.filter(account => account.id !== id));
      this.announce();
    });
  }

  /** Adds a calendar. False when its account does not exist any more. */
  async addCategory(category: CalendarCategory): Promise<boolean> {
    const { now } = this.device.clock;
    const added = normalizeBuiltInFlags(
      category.copyWith({ createdAt: category.createdAt ?? now, updatedAt: category.updatedAt ?? now }),
    );
    return this.changes.run(async () => {
      const account = this.findAccount(added.accountId);
      if (!account) return false;
      await this.deletedCategories.clearCategoryDeletionMarks(added);
      await this.save([account.copyWith({ calendars: [...account.calendars, added] })]);
      await this.queueCategories([added], []);
      return true;
    });
  }

  /**
   * Changes calendars as the user wants them: name, colour, whether they are shown. Gives them as they are now, without
   * those that do not exist any more.
   */
  async updateCategoriesAndSync(
    categories: readonly CalendarCategory[],
    change: (category: CalendarCategory) => CalendarCategory,
  ): Promise<readonly CalendarCategory[]> {
    const isMeant = ({ id, accountId }: CalendarCategory) =>
      categories.some(category => category.id === id && category.accountId === accountId);
    return this.changes.run(async () => {
      const before = this.allCalendarCategories.filter(isMeant);
      const updatedAt = this.device.clock.now;
      // What several accounts show is one calendar, with one switch and one colour.
      const shared = new Map<string, CategoryChanges>();
      for (const category of this.allCalendarCategories.filter(isMeant)) {
        const { isEnabled, color } = change(category);
        const changes = {
          ...(isEnabled !== category.isEnabled && { isEnabled }),
          ...(color !== category.color && { color }),
        };
        if (Object.keys(changes).length > 0) shared.set(category.id, changes);
      }
      const changeIfMeant = (category: CalendarCategory) => {
        const also = shared.get(category.id);
        if (isMeant(category))
          return normalizeBuiltInFlags(change(category).copyWith({ updatedAt, ...unsentMark(category) }));
        // A calendar that stays as it is must stay the same object: another one would be a new version to whoever is
        // sending it.
        return also ? category.copyWith(also) : category;
      };
      const accounts = this.accounts.filter(({ calendars }) =>
        calendars.some(category => isMeant(category) || shared.has(category.id)),
      );
      await this.save(
        accounts.map(account => account.copyWith({ calendars: account.calendars.map(changeIfMeant) })),
      );
      const stored = this.allCalendarCategories.filter(isMeant);
      await this.queueCategories(stored, before);
      return stored;
    });
  }

  /**
   * Queues calendars for the cloud, which keeps those of the built-in accounts only. This has to be done before the
   * next change: that may be a pull, and what is unsent without waiting in the queue would replace all that others have
   * changed.
   */
  async queueCategories(
    categories: readonly CalendarCategory[],
    before: readonly CalendarCategory[],
  ): Promise<void> {
    const changes = categories
      .filter(({ accountId }) => isBuiltInAccountId(accountId))
      .map((record): RecordChange => {
        const { id, accountId, remoteId } = record;
        const operation = remoteId.trim() === '' ? 'create' : 'update';
        const previous = before.find(other => other.id === id && other.accountId === accountId) ?? null;
        return { kind: 'category', operation, id, record, previous };
      });
    if (changes.length === 0) return;
    // The calendars are stored, so a failure here is none of the change.
    await this.effects.queue(changes).catch(error => console.error('[CalendarAccountManager]', error));
  }

  private async readStored(): Promise<void> {
    const { accounts, unreadIds } = await this.database.readAccounts();
    this.missesCategories =
      accounts.length === 0 ||
      unreadIds.size > 0 ||
      accounts.some(({ unreadCalendars }) => unreadCalendars.length > 0) ||
      this.device.databases.repairs.value.some(({ name }) => name === 'accounts.db');
    const complete = withBuiltInAccounts(accounts, unreadIds, this.device.clock.now);
    const mended = complete.filter(account => !accounts.includes(account) && !unreadIds.has(account.id));
    // Where that fails, the next start mends them again.
    await this.database.saveAccounts(mended).catch(error => console.error('[CalendarAccountManager]', error));
    this.unreadIds = unreadIds;
    this.replaceAll(complete);
    this.announce();
  }

  private async save(changed: readonly CalendarAccount[]): Promise<void> {
    for (const { id } of changed) this.checkRead(id);
    await this.database.saveAccounts(changed);
    const isSeen = changed.some(account => shownForm(account) !== shownForm(this.findAccount(account.id)));
    const accounts = new Map(this.accountsById);
    for (const account of changed) accounts.set(account.id, account);
    this.replaceAll([...accounts.values()]);
    if (isSeen) this.announce();
  }

  private announce(): void {
    this.revision.increment();
    this.effects.redrawWidgets('category');
  }

  private checkRead(id: string): void {
    if (this.unreadIds.has(id)) throw new Error(`Account ${id} cannot be read and is left as it is`);
  }

  private replaceAll(accounts: readonly CalendarAccount[]): void {
    this.accountsById = new Map(accounts.map(account => [account.id, account]));
    const categories = this.allCalendarCategories;
    const atHome = categories.filter(({ id, accountId }) => ownerOfBuiltIn(id) === accountId);
    // Where several have one id, the last that is set counts: a built-in one in its own account, else the first.
    const byPrecedence = [...atHome, ...categories].reverse();
    this.categoriesById = new Map(byPrecedence.map(category => [category.id, category]));
  }
}

/** The mark that a calendar carries until the cloud has the change. The cloud keeps the built-in accounts only. */
function unsentMark({ accountId }: CalendarCategory): CategoryChanges {
  return isBuiltInAccountId(accountId) ? { syncStatus: 'pending' } : {};
}

function shownForm(account: CalendarAccount | null): string {
  const shown = account?.calendars.map(calendar => [
    calendar.id,
    calendar.name,
    calendar.color,
    calendar.isEnabled,
    calendar.isWritable,
    calendar.isDeletable,
    calendar.subscriptionReminderMode,
    calendar.googleDefaultReminders,
    calendar.calendarUrl,
  ]);
  return JSON.stringify([account?.displayName, shown]);
}

export const calendarAccountManagerKey = new ServiceKey<CalendarAccountManager>('calendarAccountManager');
