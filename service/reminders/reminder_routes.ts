import { Limit, tooMany } from '../accounts/limit.ts';
import { endSubscription } from '../push/subscriptions.ts';
import type { ServiceClock } from '../service_clock.ts';
import type { Database } from '../storage/sql.ts';
import { UserClocks } from '../sync/user_clocks.ts';
import { type Call, type Routes, signedIn } from '../web/call.ts';
import { Refusal } from '../web/refusal.ts';
import { followDevice, noteShown } from './clock_in_use.ts';
import { findToldUntil } from './devices_in_use.ts';
import { remindOfApp } from './long_absence.ts';
import {
  forgetPassed,
  leaveReminders,
  removeReminders,
  replaceReminders,
  setAside,
} from './reminder_list.ts';
import { eachReported, readClientIds, readReminders, readZone } from './reported_reminder.ts';

/** The status of a refusal when one of the items was changed elsewhere. */
const pullFirst = 409;
const limitSeconds = 10;

/** What devices report, for mails and phones. */
export function reminderRoutes(clock: ServiceClock, database: Database): Routes {
  const ofSession = new Limit(clock, 400, limitSeconds * 1000);

  const counted = (work: (call: Call) => Promise<object>) =>
    signedIn(call => {
      ofSession.count(call.session.id, tooMany, 429, limitSeconds);
      return work(call);
    });

  return {
    'POST /reminders/report': counted(async ({ fields, session }) => {
      const reminders = readReminders(fields);
      const ringings = eachReported(reminders);
      const isStored = await database.transaction(async sql => {
        const clocks = await UserClocks.read(sql, session, clock.instant);
        // Without a mail server and phones, nobody else does this.
        await forgetPassed(sql, clock.instant);
        const own = readZone(fields);
        const zone = await followDevice(sql, session, { zone: own }, clock.instant);
        return replaceReminders(sql, session, clocks, { ringings, zone: zone ?? own });
      }, session.userId);
      if (!isStored) throw new Refusal(pullFirst);
      const data = reminders.map(({ clientId, trigger }) => ({
        client_id: clientId,
        trigger_time: trigger,
        status: 'ok',
      }));
      // Earlier versions have stored the first day of a series alone, and do not say how many there are.
      return { data, ringings: ringings.length };
    }),
    // For a device that was off: what others have told meanwhile is no news.
    'GET /reminders/told_until': counted(async ({ fields, session }) => {
      const from = fields.instant('from');
      const told_until = await database.transaction(
        sql => findToldUntil(sql, session, { from, clock }),
        session.userId,
      );
      return { told_until };
    }),
    // Somebody looks at the app: reminders that go by the clock go by that of this device.
    'POST /reminders/in_use': counted(async ({ fields, headers, session }) => {
      const { instant } = clock;
      // Earlier versions say their zone with what they report.
      const zone = fields.has('timezone') && { zone: readZone(fields) };
      const [model] = /iPhone|iPad|Android/.exec(headers['user-agent'] ?? '') ?? [];
      const said = {
        used: instant,
        isSilent: fields.flag('is_silent'),
        ...zone,
        ...(model && { device_model: model }),
      };
      await database.transaction(async sql => {
        await followDevice(sql, session, said, instant);
        await remindOfApp(sql, session, instant);
      }, session.userId);
      return {};
    }),
    // A phone has shown a push, perhaps while the app is closed.
    'POST /reminders/shown': counted(async ({ fields, session }) => {
      const shown = {
        client_id: fields.text('client_id', 500),
        trigger_time: fields.instant('trigger_time'),
      };
      const comes_again = await database.transaction(
        sql => noteShown(sql, session, shown, { zone: readZone(fields), now: clock.instant }),
        session.userId,
      );
      return { comes_again };
    }),
    'POST /reminders/cancel_batch': counted(async ({ fields, session }) => {
      await removeReminders(database, session, readClientIds(fields));
      return {};
    }),
    // A phone has changed these items, and was closed before it could send that.
    'POST /reminders/set_aside': counted(async ({ fields, session }) => {
      await setAside(database, session, readClientIds(fields));
      return {};
    }),
    // The account leaves the device.
    'POST /reminders/cancel_all': counted(async ({ session }) => {
      await endSubscription(database, session);
      await leaveReminders(database, session);
      return {};
    }),
  };
}
