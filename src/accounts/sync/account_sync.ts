import type { CalendarAccountType } from '../../app_state/enumerations.ts';
import { ServiceKey } from '../../app_state/services.ts';
import { sideBySide } from '../../base/async/side_by_side.ts';
import type { Clock } from '../../base/time/clock.ts';
import type { CalendarMoveLock } from '../../cloud/calendar_move_lock.ts';
import type { AccountChanges, CalendarAccount } from '../../events/calendars/calendar_account.ts';
import type { CalendarAccountManager } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import type { SyncMarks, SyncProblem } from '../../events/calendars/sync_marks.ts';
import type { Preferences } from '../../platform/preferences.ts';
import { FetchedDays } from './fetched_days.ts';
import type { OutsideClient, SyncOptions } from './outside_client.ts';
import { SharedRuns } from './shared_runs.ts';

interface PullOptions extends SyncOptions {
  /** The account, needed only where it is not stored yet. */
  readonly account?: CalendarAccount | undefined;
}

type FetchClient = () => Promise<OutsideClient>;

interface AccountSyncNeeds {
  readonly calendars: Pick<
    CalendarAccountManager,
    'accounts' | 'accountsBeingDeleted' | 'findAccount' | 'findCalendarCategory'
  >;
  readonly marks: SyncMarks;
  readonly moves: CalendarMoveLock;
  readonly clock: Clock;
  readonly preferences: Pick<Preferences, 'getString' | 'write'>;
  /** Whether an account of the product's own is leaving this device: nothing is written meanwhile. */
  isPaused?(): boolean;
}

const notFetched = '同步失败，请稍后重试';
/** How many accounts or calendars are fetched at once: a server that does not answer takes its time. */
const atOnce = 4;

/** Fetches what others keep: the calendars and events of all accounts outside. */
export class AccountSync {
  private readonly clients = new Map<CalendarAccountType, FetchClient>();
  private readonly accountSyncRuns = new SharedRuns<void>();
  private readonly pulls = new SharedRuns<boolean>();
  private running: Promise<void> | null = null;
  /** When each account was last fetched in full. */
  private readonly fullDays = new Map<string, number>();

  private readonly lastDays: FetchedDays;

  constructor(private readonly needs: AccountSyncNeeds) {
    this.lastDays = new FetchedDays(needs.preferences, needs.clock);
  }

  /**
   * Makes accounts of this kind available. The client itself is fetched when it is needed: the first page does not wait
   * for it.
   */
  addClient(type: CalendarAccountType, fetchClient: FetchClient): void {
    this.clients.set(type, fetchClient);
  }

  /** Whether accounts of this kind can be fetched. */
  hasClient(type: CalendarAccountType): boolean {
    return this.clients.has(type);
  }

  /** Whether there is a kind of account that users can link. Subscriptions have no account of the user's. */
  get canLinkAccounts(): boolean {
    return [...this.clients.keys()].some(type => type !== 'subscription');
  }

  /** Lets the user in at the server. Null when the user has turned away. */
  async signIn(account: CalendarAccount): Promise<AccountChanges | null> {
    const client = await this.clients.get(account.type)?.();
    return (await client?.signIn?.(account)) ?? null;
  }

  /**
   * Fetches the calendars of an account and their events. Whoever asks while this runs shares the run. Fails when it
   * cannot be done.
   */
  syncAccountOnce(account: CalendarAccount, options: SyncOptions = {}): Promise<void> {
    return this.accountSyncRuns.run(account.id, options.force === true, () =>
      this.syncAccount(this.needs.calendars.findAccount(account.id) ?? account, options),
    );
  }

  /** Fetches the events of a calendar. True when it is in step, or there is nothing to pull. */
  pullCategoryEvents(category: CalendarCategory, options: PullOptions = {}): Promise<boolean> {
    const key = JSON.stringify([category.accountId, category.id]);
    return this.pulls.run(key, options.force === true, () => this.pullCategory(category, options));
  }

  /** Fetches the events of several calendars. One that fails costs only itself. */
  async pullCategories(categories: readonly CalendarCategory[], options: PullOptions = {}): Promise<void> {
    await sideBySide(categories, atOnce, async category => {
      await this.pullCategoryEvents(category, options).catch(error =>
        console.error(`[AccountSync] pullCategories: ${error}`),
      );
    });
  }

  /** Fetches all accounts. One that fails costs only itself. */
  pullOtherAccounts(): Promise<void> {
    this.running ??= this.pullAccounts().finally(() => {
      this.running = null;
    });
    return this.running;
  }

  /** Whether nothing more may be written into the calendar. */
  shouldSkipEventApply(category: CalendarCategory, account: CalendarAccount, options: SyncOptions): boolean {
    return this.shouldSkipAccountApply(account, { ...options, categoryId: category.id });
  }

  /** Whether nothing more may be written into the account, or into one of its calendars. */
  shouldSkipAccountApply(
    { id, type }: CalendarAccount,
    { isCancelled, isNewAccount = false, categoryId }: SyncOptions & { readonly categoryId?: string },
  ): boolean {
    const { calendars, isPaused } = this.needs;
    if (isCancelled?.() || isPaused?.()) return true;
    const isGone = calendars.accountsBeingDeleted.has(id) || (!isNewAccount && !calendars.findAccount(id));
    if (isGone) {
      console.info(`[ExternalCalendarSync] skip apply ${type}: account removed or deleting`);
      return true;
    }
    if (categoryId === undefined || isNewAccount || calendars.findCalendarCategory(categoryId, id)) {
      return false;
    }
    console.info(`[ExternalCalendarSync] skip apply ${type}: category removed or account deleting`);
    return true;
  }

  /** Tells the user why an account could not be fetched. */
  async describeError(type: CalendarAccountType, error: unknown): Promise<string> {
    const client = await this.clients.get(type)?.();
    return client?.describeError?.(error) ?? notFetched;
  }

  private async syncAccount(account: CalendarAccount, options: SyncOptions): Promise<void> {
    const { marks, clock } = this.needs;
    const { id, type } = account;
    const client = await this.clients.get(type)?.();
    const shouldStop = () => this.shouldSkipAccountApply(account, options);
    if (!client || shouldStop()) return;
    const { today } = clock;
    marks.setAccountSyncing(id, true);
    try {
      if (client.refreshCalendars) await client.refreshCalendars(account, { ...options, shouldStop });
      else
        await this.pullCategories(
          account.calendars.filter(({ isEnabled }) => isEnabled),
          options,
        );
      if (options.force && !shouldStop()) this.fullDays.set(id, today.epochDay);
      marks.setAccountProblem(id, 'fetch', null);
      if (client.refreshCalendars && !shouldStop()) await this.lastDays.note(id);
    } catch (error) {
      const problem = await this.problemOf(client, error, id);
      if (problem) marks.setAccountProblem(id, 'fetch', problem);
      throw error;
    } finally {
      marks.setAccountSyncing(id, false);
    }
  }

  private async pullCategory(given: CalendarCategory, options: PullOptions): Promise<boolean> {
    const { calendars, marks } = this.needs;
    const { accountId } = given;
    const account = options.account ?? calendars.findAccount(accountId);
    if (!account) {
      console.warn('未找到账户');
      return false;
    }
    const category = calendars.findCalendarCategory(given.id, accountId) ?? given;
    const client = await this.clients.get(account.type)?.();
    if (!client) return true;
    if (!category.isEnabled) {
      console.info(`${account.type} 日历已禁用，跳过事件拉取`);
      return true;
    }
    marks.setCalendarSyncing(category, true);
    const isAlone = !client.refreshCalendars;
    try {
      const isPulled = await this.pullBesideMoves(client, category, account, options);
      if (isPulled) marks.setCalendarProblem(category, null);
      if (isPulled && isAlone) await this.lastDays.note(category.id);
      return isPulled;
    } catch (error) {
      const problem = isAlone && (await this.problemOf(client, error, category.id));
      if (problem) {
        const text = `日历「${category.name}」：${problem.text}`;
        marks.setCalendarProblem(category, { ...problem, text });
      }
      throw error;
    } finally {
      marks.setCalendarSyncing(category, false);
    }
  }

  /**
   * What the user is told of an error. Null for what may still pass by itself within a day. `id` is that of what could
   * not be fetched.
   */
  private async problemOf(client: OutsideClient, error: unknown, id: string): Promise<SyncProblem | null> {
    const isRefusal = client.isRefusal?.(error) === true;
    if (!isRefusal && !this.lastDays.isLongAgo(id)) return null;
    const text = client.describeError?.(error) ?? notFetched;
    return { text, lastDay: this.lastDays.find(id), ...(!isRefusal && { mayPass: true }) };
  }

  /** Fetches a calendar while no event moves in or out: what was asked before that is not what the calendar has. */
  private async pullBesideMoves(
    client: OutsideClient,
    category: CalendarCategory,
    account: CalendarAccount,
    options: PullOptions,
  ): Promise<boolean> {
    const { moves } = this.needs;
    for (;;) {
      await moves.whenFree(category.id);
      const changes = moves.changesOf(category.id);
      const isOvertaken = () => moves.changesOf(category.id) !== changes;
      const shouldStop = () => isOvertaken() || this.shouldSkipEventApply(category, account, options);
      if (shouldStop()) return false;
      const isPulled = await client.pullEvents(category, account, { ...options, shouldStop });
      if (isPulled || !isOvertaken()) return isPulled;
    }
  }

  private async pullAccounts(): Promise<void> {
    const { calendars, clock } = this.needs;
    await sideBySide(calendars.accounts, atOnce, async account => {
      // An account without any calendar was never fetched yet.
      const isWanted = account.calendars.length === 0 || account.calendars.some(({ isEnabled }) => isEnabled);
      const isFetched = this.hasClient(account.type) && isWanted;
      if (!isFetched) return;
      // Once a day all is fetched: the days that a server is asked about move on, though nothing has changed there.
      const force = this.fullDays.get(account.id) !== clock.today.epochDay;
      await this.syncAccountOnce(account, { force }).catch(error =>
        console.warn(`定时拉取账号失败: ${account.type} ${error}`),
      );
    });
  }
}

export const accountSyncKey = new ServiceKey<AccountSync>('accountSync');
