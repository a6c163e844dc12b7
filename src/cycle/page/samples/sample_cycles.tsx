/*
 * Gives its children services of their own, built over those of the app, with a cycle manager that
 * reads from a database in memory. The given records become rows of that database, and writes to
 * it are dropped. The children are drawn once the manager's reminder rebuild has finished.
 */
import { type ReactNode, useContext, useEffect, useState } from 'react';
import { deviceKey } from '../../../app_state/device_services.ts';
import { noEffects } from '../../../app_state/effects.ts';
import { Services } from '../../../app_state/services.ts';
import { appSettingsKey } from '../../../app_state/settings/app_settings.ts';
import type { DateTime } from '../../../base/time/date_time.ts';
import { signedInUsers } from '../../../cloud/session/fixtures/signed_in_users.ts';
import { MorningClock } from '../../../month_grid/grid/samples/sample_calendar.tsx';
import type { Database, Databases } from '../../../platform/sqlite.ts';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import { CycleSync, cycleSyncKey } from '../../cloud/cycle_sync.ts';
import type { CycleDayRecord } from '../../rules/cycle_day_record.ts';
import type { CyclePeriod } from '../../rules/cycle_period.ts';
import type { CycleReminderState } from '../../rules/cycle_reminder_state.ts';
import { CycleEntityRow } from '../../store/cycle_entity_row.ts';
import { CycleManager, cycleManagerKey } from '../../store/cycle_manager.ts';

interface SampleRecords {
  readonly periods?: readonly CyclePeriod[];
  readonly days?: readonly CycleDayRecord[];
  readonly reminders?: CycleReminderState;
  /** Records from before the sign-in. With them somebody is signed in, and the service cannot be reached. */
  readonly guests?: readonly (CyclePeriod | CycleDayRecord)[];
}

interface SampleCyclesProps extends SampleRecords {
  /** The day of the samples. It is always the same morning. */
  readonly today: DateTime;
  readonly children: ReactNode;
}

/** Pages about periods with records of their own, for the gallery. What is changed there is stored nowhere. */
export function SampleCycles({ today, children, ...records }: SampleCyclesProps) {
  const app = useContext(ServicesContext);
  const [isLoaded, setIsLoaded] = useState(false);
  // The initializer belongs to the mount, so the services outlive redraws. A later change of
  // `today` or of the records has no effect on them.
  const [services] = useState(() => {
    const device = { ...app.get(deviceKey), clock: new MorningClock(today) };
    const databases = sampleDatabases(device.databases, records);
    const cycles = new CycleManager({ databases, clock: device.clock, effects: noEffects });
    // Only the device and the cycle manager are replaced here. They share one clock, so the
    // manager goes by the day of the samples.
    const own = new Services(app).provide(deviceKey, device).provide(cycleManagerKey, cycles);
    // Without guest records no account is opened here and no sync of its own is provided.
    if (!records.guests) return own;
    const users = signedInUsers({ answer: () => null });
    // The manager is given the account of the same users that the sync gets, so both are about one
    // person.
    cycles.openAccount(users.currentUser?.id ?? null);
    const sync = new CycleSync({ clock: device.clock, settings: app.get(appSettingsKey), users, cycles });
    return own.provide(cycleSyncKey, sync);
  });
  // `services` keeps its identity, so redraws do not start the rebuild again.
  useEffect(() => {
    void services
      .get(cycleManagerKey)
      .scheduleReminderRebuild()
      .then(() => setIsLoaded(true));
  }, [services]);
  return (
    isLoaded && (
      <ServicesContext value={services}>
        <main style={{ height: '100dvh', overflow: 'auto' }}>{children}</main>
      </ServicesContext>
    )
  );
}

/**
 * `repairs` and `unread` are carried over from the device's databases, while opening gives the
 * file in memory.
 */
function sampleDatabases({ repairs, unread }: Databases, records: SampleRecords): Databases {
  const { periods = [], days = [], reminders, guests } = records;
  // All sample rows share this state: not deleted, and still marked dirty.
  const state = { remoteId: 0, dirty: true, deleted: false, revision: 0 };
  const toRow = (record: CyclePeriod | CycleDayRecord) => new CycleEntityRow(record.toJson(), state).toRow();
  const entities = [...periods, ...days].map(toRow);
  // With guest records, the account `guest` gets those and any other account gets the periods and
  // days. Without them, every account gets the periods and days.
  const entitiesOf = (account: unknown) => (guests && account === 'guest' ? guests.map(toRow) : entities);
  // The reminder state is filed under `guest`. Without one there are no option rows.
  const options = reminders ? [{ account: 'guest', payload: JSON.stringify(reminders.toJson()) }] : [];
  const file: Database = {
    // Queries are told apart by their text alone. One that names `cycle_entities` must bind the
    // account as its first value, or it gets the wrong set of records. Any other query gets the
    // option rows.
    query: async (sql, values) => (sql.includes('cycle_entities') ? entitiesOf(values?.[0]) : options),
    // Reports no changed rows and keeps nothing, so a later query gives the same samples again.
    execute: async () => ({ rows: [], changedRows: 0, newRowId: 0 }),
    batch: async () => [],
    // The work runs on the same object, with nothing to commit or roll back.
    transaction: work => work(file),
    async close() {},
  };
  return {
    ...{ repairs, unread },
    // The same file is handed out at each opening, whatever is asked for.
    open: async () => file,
    openWhenUsed: () => file,
    async remove() {},
    exists: async () => true,
    async vacuum() {},
  };
}
