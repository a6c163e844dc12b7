import { ServiceKey } from '../../app_state/services.ts';
import { RevisionCounter } from '../../base/change/change_notifier.ts';
import type { CalendarCategory } from './calendar_category.ts';

type CalendarName = Pick<CalendarCategory, 'id' | 'accountId'>;

/** Calendars of an account. */
interface SyncProgress {
  readonly done: number;
  readonly total: number;
}

/** On the way from the server, or to it. */
type SyncWay = 'fetch' | 'send';

/** What is being fetched at the moment, for the lists of accounts and calendars. */
export class SyncMarks {
  readonly revision = new RevisionCounter();
  private readonly accountIds = new Set<string>();
  private readonly calendars = new Set<string>();
  private readonly progress = new Map<string, SyncProgress>();
  private readonly problems = new Map<string, string>();

  get isAnySyncing(): boolean {
    return this.accountIds.size + this.calendars.size > 0;
  }

  isAccountSyncing(accountId: string): boolean {
    return this.accountIds.has(accountId);
  }

  isCalendarSyncing(calendar: CalendarName): boolean {
    return this.calendars.has(keyOf(calendar));
  }

  /** Null while nobody knows how many there are. */
  accountSyncProgress(accountId: string): SyncProgress | null {
    return this.progress.get(accountId) ?? null;
  }

  /** Why it will not be in step before the user does something. */
  accountProblem(accountId: string): string | null {
    const ways: readonly SyncWay[] = ['fetch', 'send'];
    return ways.map(way => this.problems.get(`${way} ${accountId}`)).find(Boolean) ?? null;
  }

  setAccountProblem(accountId: string, way: SyncWay, problem: string | null): void {
    const key = `${way} ${accountId}`;
    if ((this.problems.get(key) ?? null) === problem) return;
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
