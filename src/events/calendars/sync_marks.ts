import { ServiceKey } from '../../app_state/services.ts';
import { RevisionCounter } from '../../base/change/change_notifier.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { CalendarAccount } from './calendar_account.ts';
import type { CalendarCategory } from './calendar_category.ts';

type CalendarName = Pick<CalendarCategory, 'id' | 'accountId'>;

/** How many calendars of an account are fetched. */
interface SyncProgress {
  readonly done: number;
  readonly total: number;
}

/** On which way a problem has come up: from the server, or to it. */
type SyncWay = 'fetch' | 'send';

/** Why a calendar or an account is not in step, and as a rule will not be before somebody does something. */
export interface SyncProblem {
  readonly text: string;
  /** The day on which it was last in step, if anybody knows. */
  readonly lastDay?: DateTime | null;
  /**
   * Whether only the server, or the whole network, is out of reach: that shows at the account, and nobody is
   * interrupted.
   */
  readonly mayPass?: boolean;
}

/** What is being fetched at the moment and what is not in step, for the lists of accounts and calendars. */
export class SyncMarks {
  readonly revision = new RevisionCounter();
  private readonly accountIds = new Set<string>();
  private readonly calendars = new Set<string>();
  private readonly progress = new Map<string, SyncProgress>();
  private readonly problems = new Map<string, SyncProblem>();

  get isAnySyncing(): boolean {
    return this.accountIds.size + this.calendars.size > 0;
  }

  isAccountSyncing(accountId: string): boolean {
    return this.accountIds.has(accountId);
  }

  isCalendarSyncing(calendar: CalendarName): boolean {
    return this.calendars.has(keyOf(calendar));
  }

  /** How far an account is fetched. Null while nobody knows how many calendars there are. */
  accountSyncProgress(accountId: string): SyncProgress | null {
    return this.progress.get(accountId) ?? null;
  }

  /** The first problem of the account itself or of its shown calendars. */
  accountProblem({ id, calendars }: Pick<CalendarAccount, 'id' | 'calendars'>): SyncProblem | null {
    const own = (['fetch', 'send'] as const).map(way => this.problems.get(`${way} ${id}`));
    const ofCalendars = calendars.map(calendar => calendar.isEnabled && this.problems.get(keyOf(calendar)));
    return [...own, ...ofCalendars].find(problem => problem) || null;
  }

  setAccountProblem(accountId: string, way: SyncWay, problem: SyncProblem | null): void {
    this.setProblem(`${way} ${accountId}`, problem);
  }

  /** Sets the problem of a calendar that is fetched by itself, such as a subscription. */
  setCalendarProblem(calendar: CalendarName, problem: SyncProblem | null): void {
    this.setProblem(keyOf(calendar), problem);
  }

  private setProblem(key: string, problem: SyncProblem | null): void {
    if (JSON.stringify(this.problems.get(key) ?? null) === JSON.stringify(problem)) return;
    if (problem) this.problems.set(key, problem);
    else this.problems.delete(key);
    this.revision.increment();
  }

  setAccountSyncing(accountId: string, isSyncing: boolean): void {
    if (isSyncing) this.accountIds.add(accountId);
    else this.accountIds.delete(accountId);
    if (!isSyncing) this.progress.delete(accountId);
    this.revision.increment();
  }

  setCalendarSyncing(calendar: CalendarName, isSyncing: boolean): void {
    if (isSyncing) this.calendars.add(keyOf(calendar));
    else this.calendars.delete(keyOf(calendar));
    this.revision.increment();
  }

  setAccountSyncProgress(accountId: string, done: number, total: number): void {
    this.progress.set(accountId, { done, total });
    this.revision.increment();
  }
}

function keyOf({ accountId, id }: CalendarName): string {
  return JSON.stringify([accountId, id]);
}

export const syncMarksKey = new ServiceKey<SyncMarks>('syncMarks');
