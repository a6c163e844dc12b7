import { appMomentsKey } from '../app_state/app_moments.ts';
import { deviceKey } from '../app_state/device_services.ts';
import type { FolderStart } from '../app_state/folder_start.ts';
import type { Services } from '../app_state/services.ts';
import { StartOnce } from '../base/async/start_once.ts';
import { calendarMoveLockKey } from '../cloud/calendar_move_lock.ts';
import { syncQueueManagerKey } from '../cloud/queue/sync_queue_manager.ts';
import { calendarAccountManagerKey } from '../events/calendars/calendar_account_manager.ts';
import { calendarActionsKey } from '../events/calendars/calendar_actions.ts';
import { calendarSubscriptionsKey } from '../events/calendars/calendar_subscriptions.ts';
import { syncMarksKey } from '../events/calendars/sync_marks.ts';
import type { CalendarEvent } from '../events/model/calendar_event.ts';
import { formDraftsKey } from '../form_parts/drafts/form_drafts.ts';
import { AccountSync, accountSyncKey } from './sync/account_sync.ts';
import { RefreshSchedule } from './sync/refresh_schedule.ts';
import { pullWhenSwitchedOn } from './sync/switched_on.ts';
import { tellProblems } from './sync/tell_problems.ts';
import { startTransfer } from './transfer/start_transfer.ts';
import { accountActions } from './ui/account_actions.ts';

export function startAccounts(services: Services): FolderStart {
  const { clock, isDemo, servers } = services.get(deviceKey);
  const calendars = services.get(calendarAccountManagerKey);
  const marks = services.get(syncMarksKey);
  const moves = services.get(calendarMoveLockKey);
  const sync = new AccountSync({ calendars, marks, moves, clock });
  services.provide(accountSyncKey, sync);
  const fetchSubscriptions = async () => {
    const { Subscriptions } = await import('./subscriptions/subscriptions.ts');
    return new Subscriptions(services);
  };
  sync.addClient('subscription', fetchSubscriptions);
  const calDav = new StartOnce(async () => {
    const { CalDavClient } = await import('./caldav/caldav_client.ts');
    return new CalDavClient(services);
  });
  sync.addClient('caldav', () => calDav.run());
  const sender = new StartOnce(async () => {
    const { CalDavSender } = await import('./caldav/write/caldav_sender.ts');
    return new CalDavSender(services);
  });
  services.get(syncQueueManagerKey).addSender<CalendarEvent>('caldav', {
    send: async change => (await sender.run()).send(change),
  });
  if (servers.googleClientId) {
    const google = new StartOnce(async () => {
      const { GoogleClient } = await import('./google/google_client.ts');
      return new GoogleClient(services);
    });
    sync.addClient('google', () => google.run());
    const googleSender = new StartOnce(async () => {
      const { GoogleSender } = await import('./google/google_sender.ts');
      return new GoogleSender(services, (await google.run()).requests);
    });
    services.get(syncQueueManagerKey).addSender<CalendarEvent>('google', {
      send: async change => (await googleSender.run()).send(change),
    });
  }
  if (servers.outlookClientId) {
    const outlook = new StartOnce(async () => {
      const { OutlookClient } = await import('./outlook/outlook_client.ts');
      return new OutlookClient(services);
    });
    sync.addClient('outlook', () => outlook.run());
    const outlookSender = new StartOnce(async () => {
      const { OutlookSender } = await import('./outlook/outlook_sender.ts');
      return new OutlookSender(services);
    });
    services.get(syncQueueManagerKey).addSender<CalendarEvent>('outlook', {
      send: async change => (await outlookSender.run()).send(change),
    });
  }
  startTransfer(services, sync);
  // Once all clients are there: what none of them can do is not offered.
  Object.assign(services.get(calendarActionsKey), accountActions(services));

  const drafts = services.get(formDraftsKey);
  services.provide(calendarSubscriptionsKey, {
    fetchEvents: async (...asked) => (await fetchSubscriptions()).fetchEvents(...asked),
    replaceEvents: async (...fetched) => (await fetchSubscriptions()).replaceEvents(...fetched),
    draft: {
      read: () => drafts.read('subscription'),
      keep: typed => drafts.keep('subscription', typed),
    },
  });

  if (isDemo) return {};
  const schedule = new RefreshSchedule(sync, clock);
  services.get(appMomentsKey).join('RefreshSchedule', {
    started() {
      schedule.start();
      tellProblems(services);
      pullWhenSwitchedOn(calendars, sync, clock);
    },
    back: away => schedule.back(away),
  });
  return {};
}
