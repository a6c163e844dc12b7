import { Limit, tooMany } from '../accounts/limit.ts';
import { endSubscription } from '../push/subscriptions.ts';
import type { ServiceClock } from '../service_clock.ts';
import type { Database } from '../storage/sql.ts';
import { UserClocks } from '../sync/user_clocks.ts';
import { type Call, type Routes, signedIn } from '../web/call.ts';
import { Refusal } from '../web/refusal.ts';
import {
  findToldUntil,
  forgetPassed,
  noteUse,
  removeReminders,
  replaceReminders,
  setAside,
} from './reminder_list.ts';
import { eachReported, readClientIds, readReminders } from './reported_reminder.ts';

/** One of the items was changed elsewhere. */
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
        // Without a mail server nobody else does.
        await forgetPassed(sql, clock.instant);
        return replaceReminders(sql, session, clocks, ringings);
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
    'GET /reminders/told_until': counted(async ({ fields, session }) => ({
      told_until: await findToldUntil(database, session, {
        from: fields.instant('from'),
        now: clock.instant,
      }),
    })),
    // Somebody looks at the app: what goes by the clock goes by that of this device.
    'POST /reminders/in_use': counted(async ({ fields, session }) => {
      await noteUse(database, session, { used: clock.instant, isSilent: fields.flag('is_silent') });
      return {};
    }),
    'POST /reminders/cancel_batch': counted(async ({ fields, session }) => {
      await removeReminders(database, session, readClientIds(fields));
      return {};
    }),
    // A phone has changed them and was closed before it could send that.
    'POST /reminders/set_aside': counted(async ({ fields, session }) => {
      await setAside(database, session, readClientIds(fields));
      return {};
    }),
    // The account leaves the device.
    'POST /reminders/cancel_all': counted(async ({ session }) => {
      await endSubscription(database, session);
      await removeReminders(database, session, null);
      return {};
    }),
  };
}
