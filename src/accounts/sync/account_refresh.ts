import type { Services } from '../../app_state/services.ts';
import { sideBySide } from '../../base/async/side_by_side.ts';
import type { AccountChanges, CalendarAccount } from '../../events/calendars/calendar_account.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { calendarDeleter } from '../../events/calendars/calendar_deleter.ts';
import { syncMarksKey } from '../../events/calendars/sync_marks.ts';
import { accountSyncKey } from './account_sync.ts';
import { type CalendarNames, calendarsInStep, type ListedCalendar } from './calendars_in_step.ts';
import { keepUnsentEvents } from './keep_unsent_events.ts';
import type { SyncRun } from './outside_client.ts';
import { waitingFamiliesOf } from './waiting_families.ts';

interface ChangedCalendar {
  readonly category: CalendarCategory;
  /** The ctag of the state that is fetched. */
  readonly ctag: string;
}

export class UnfetchedCalendarsError extends Error {
  constructor(
    readonly count: number,
    /** Why the last of them could not be fetched. */
    cause: unknown = null,
  ) {
    super(`${count} calendars could not be fetched`, { cause });
  }
}

/** Brings the calendars of an account in step with the list of its server, then the events of those that have changed. */
export class AccountRefresh {
  private readonly calendars;

  constructor(
    private readonly services: Services,
    /** The account as it was before the server was asked. */
    private readonly account: CalendarAccount,
    private readonly run: SyncRun,
    private readonly names: CalendarNames,
  ) {
    this.calendars = services.get(calendarAccountManagerKey);
  }

  /** Deletes the calendars that the server has no more. `hrefs` are all that it has. */
  async removeMissing(hrefs: readonly string[]): Promise<void> {
    const { account, run, services, names } = this;
    const named = new Set(hrefs.map(names.keyOf));
    for (const category of account.calendars) {
      if (named.has(names.keyOf(category.id))) continue;
      if (run.shouldStop()) return;
      const deleter = calendarDeleter(services);
      // The events stay where another account shows the same calendar.
      if ((await deleter.countLostEvents(category)) !== null) await keepUnsentEvents(services, category);
      const options = { accountId: account.id, syncToServer: false };
      await deleter.deleteCalendarCategory(category.id, options);
    }
  }

  /** Brings the list of calendars in step with the server. `found` is what else was learnt of the account. */
  async updateCalendars(listed: readonly ListedCalendar[], found: AccountChanges = {}): Promise<void> {
    const { account, calendars, names } = this;
    const { id } = account;
    const before = this.keysOf(account);
    const change = (current: CalendarAccount) => {
      const here = this.keysOf(current);
      // A calendar that was here a moment ago and is gone was deleted by the user.
      const wanted = listed.filter(
        ({ href }) => here.has(names.keyOf(href)) || !before.has(names.keyOf(href)),
      );
      return current.copyWith({ ...found, calendars: calendarsInStep(current, wanted, names) });
    };
    const current = calendars.findAccount(id);
    const isSame = current && JSON.stringify(change(current)) === JSON.stringify(current);
    if (!isSame) await calendars.updateAccount(id, change);
  }

  /**
   * Fetches the events of the calendars that have changed. A ctag is stored once these are here: what could not be
   * fetched is fetched the next time.
   */
  async pullChanged(listed: readonly ListedCalendar[], isForced = this.run.force === true): Promise<void> {
    const { run, services, calendars } = this;
    const { id } = this.account;
    const changed = this.changedCalendars(listed, isForced);
    if (changed.length === 0) return;

    const marks = services.get(syncMarksKey);
    const sync = services.get(accountSyncKey);
    const pulled = new Map<string, string>();
    let done = 0;
    let failed = 0;
    let cause: unknown = null;
    marks.setAccountSyncProgress(id, 0, changed.length);
    await sideBySide(changed, 2, async ({ category, ctag }) => {
      if (run.shouldStop()) return;
      const isPulled = await sync.pullCategoryEvents(category, run).catch(error => {
        console.error('[AccountRefresh]', error);
        cause = error;
        return false;
      });
      const { unfinished } = waitingFamiliesOf(services);
      if (isPulled) pulled.set(category.id, unfinished.has(category.id) ? '' : ctag);
      else if (calendars.findCalendarCategory(category.id, id)) failed++;
      marks.setAccountSyncProgress(id, ++done, changed.length);
    });
    if (run.shouldStop()) return;
    await this.storeCtags(pulled);
    if (failed > 0) throw new UnfetchedCalendarsError(failed, cause);
  }

  private changedCalendars(listed: readonly ListedCalendar[], isForced: boolean): readonly ChangedCalendar[] {
    const account = this.calendars.findAccount(this.account.id);
    if (!account) return [];
    const { keyOf } = this.names;
    const ctags = new Map(listed.map(info => [keyOf(info.href), info.ctag]));
    return account.calendars.flatMap(category => {
      const ctag = ctags.get(keyOf(category.id));
      if (ctag === undefined || !category.isEnabled) return [];
      return isForced || ctag === '' || ctag !== category.ctag ? { category, ctag } : [];
    });
  }

  private async storeCtags(pulled: ReadonlyMap<string, string>): Promise<void> {
    const { id } = this.account;
    // Without a new ctag, what was left is fetched the next time. For servers that have none, the client may note in it
    // how far it has read.
    const isNew = ({ id, ctag }: CalendarCategory) => Boolean(pulled.get(id)) && pulled.get(id) !== ctag;
    if (!this.calendars.findAccount(id)?.calendars.some(isNew)) return;
    await this.calendars.updateAccount(id, account =>
      account.copyWith({
        calendars: account.calendars.map(category =>
          isNew(category) ? category.copyWith({ ctag: pulled.get(category.id) }) : category,
        ),
      }),
    );
  }

  private keysOf({ calendars }: CalendarAccount): ReadonlySet<string> {
    return new Set(calendars.map(({ id }) => this.names.keyOf(id)));
  }
}
