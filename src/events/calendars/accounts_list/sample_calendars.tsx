/*
 * Builds a stand-alone set of services around example accounts and renders the children inside it.
 * Once mounted, an effect creates a CalendarAccountManager over an empty database and empty
 * secrets, adds the accounts, and then sets the filter and the sync marks. Only after that does
 * the finished set reach the context, so the children never see a half-filled sample.
 */
import { type ReactNode, useContext, useEffect, useState } from 'react';
import { deviceKey } from '../../../app_state/device_services.ts';
import { noEffects } from '../../../app_state/effects.ts';
import { pageOpenerKey } from '../../../app_state/page_opener.ts';
import { Services } from '../../../app_state/services.ts';
import type { Database, Databases } from '../../../platform/sqlite.ts';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import type { CalendarAccount } from '../calendar_account.ts';
import { CalendarAccountManager, calendarAccountManagerKey } from '../calendar_account_manager.ts';
import { calendarActionsKey } from '../calendar_actions.ts';
import { calendarSubscriptionsKey } from '../calendar_subscriptions.ts';
import { CategoryFilter, categoryFilterKey } from '../category_filter.ts';
import { SyncMarks, syncMarksKey } from '../sync_marks.ts';

const result = { rows: [], changedRows: 0, newRowId: 0 };
/**
 * Reads find no rows and execute reports no changed ones. A transaction hands its work this same
 * object, so statements inside it are dropped as well.
 */
const emptyDatabase: Database = {
  query: async () => [],
  execute: async () => result,
  batch: async () => [],
  transaction: work => work(emptyDatabase),
  close: async () => {},
};

interface SampleCalendarsProps {
  readonly accounts: readonly CalendarAccount[];
  /**
   * Ids of the calendars to toggle in the fresh category filter.
   */
  readonly singledOut?: readonly string[] | undefined;
  /** Whether the first account is being fetched, with its first calendar. */
  readonly isSyncing?: boolean | undefined;
  readonly children: ReactNode;
}

/** For the gallery: calendars of which nothing is stored, and everything that could be done with them. */
export function SampleCalendars({ accounts, singledOut, isSyncing = false, children }: SampleCalendarsProps) {
  const services = useContext(ServicesContext);
  const [sample, setSample] = useState<Services | null>(null);
  // A new array in accounts or singledOut, even with equal contents, runs this again and builds
  // another sample. Callers should therefore keep these arrays stable between renders.
  useEffect(() => {
    void createSample(services, accounts).then(created => {
      for (const id of singledOut ?? []) created.get(categoryFilterKey).toggle(id);
      // With an empty list of accounts this is undefined, and nothing is marked.
      const [syncing] = isSyncing ? accounts : [];
      if (syncing) markSyncing(created.get(syncMarksKey), syncing);
      setSample(created);
    });
  }, [services, accounts, singledOut, isSyncing]);
  return sample && <ServicesContext value={sample}>{children}</ServicesContext>;
}

function markSyncing(marks: SyncMarks, { id, calendars }: CalendarAccount): void {
  marks.setAccountSyncing(id, true);
  marks.setAccountSyncProgress(id, 1, calendars.length);
  // The slice makes the loop run at most once, and not at all for an account without calendars.
  for (const calendar of calendars.slice(0, 1)) marks.setCalendarSyncing(calendar, true);
}

async function createSample(services: Services, accounts: readonly CalendarAccount[]): Promise<Services> {
  const device = services.get(deviceKey);
  const databases: Databases = {
    ...device.databases,
    // Both ways of opening are replaced, so the manager gets the empty database whichever it uses.
    open: async () => emptyDatabase,
    openWhenUsed: () => emptyDatabase,
  };
  const secrets = { read: async () => null, write: async () => {}, remove: async () => {} };
  const calendars = new CalendarAccountManager({ ...device, databases, secrets }, noEffects);
  await calendars.load();
  // Added one after another once loading has ended, in the order of the list.
  for (const account of accounts) await calendars.addAccount(account);
  const action = async () => {};
  return new Services(services)
    .provide(pageOpenerKey, { canOpen: () => true, open() {} })
    .provide(calendarAccountManagerKey, calendars)
    .provide(syncMarksKey, new SyncMarks())
    .provide(categoryFilterKey, new CategoryFilter(calendars))
    .provide(calendarActionsKey, {
      ...{ updateCalendar: action, importInto: action, exportCalendar: action },
      accountActions: () => ({ update: action, edit() {}, reauthorize: action }),
    })
    .provide(calendarSubscriptionsKey, {
      fetchEvents: async () => ({ events: [], isWhole: true }),
      replaceEvents: action,
    });
}
