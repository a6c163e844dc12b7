/*
 * Offers moves to the rest of the app and takes up those that were left unfinished. A move loads
 * the heavy code on demand through one shared opener. Unfinished moves are tried again at the
 * start, on return to the app, when the session changes, and, while a move waits for the cloud,
 * when the sync queue or the sync scope changes.
 */
import { appMomentsKey } from '../../app_state/app_moments.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { SerialQueue } from '../../base/async/serial_queue.ts';
import { StartOnce } from '../../base/async/start_once.ts';
import { syncQueueManagerKey } from '../../cloud/queue/sync_queue_manager.ts';
import { userManagerKey } from '../../cloud/session/user_manager.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { eventMoverKey } from '../../events/operations/event_mover.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { AccountSync } from '../sync/account_sync.ts';
import type { EventTransfer } from './event_transfer.ts';
import { isMovableCategory } from './transfer_calendars.ts';

/**
 * Lets events be moved. The code is fetched when something is moved, or was left unfinished: the first page does not
 * wait for it.
 */
export function startTransfer(services: Services, sync: AccountSync): void {
  const calendars = services.get(calendarAccountManagerKey);
  const { databases, isDemo } = services.get(deviceKey);
  let transfer: EventTransfer | null = null;
  const opened = new StartOnce(async () => {
    const { openTransfer } = await import('./open_transfer.ts');
    // Kept outside the opener as well, so the listeners below can ask for it at once, without
    // loading anything.
    transfer = openTransfer(services);
    return transfer;
  });
  const isReached = (category: CalendarCategory) => {
    const type = calendars.findAccount(category.accountId)?.type;
    // Local calendars need no client. An account that is not found has no type, so its calendar
    // can be neither source nor target.
    const hasServer = type !== undefined && (type === 'local' || sync.hasClient(type));
    return hasServer && isMovableCategory(calendars, category);
  };
  services.provide(eventMoverKey, {
    canMove: (from, to) => isReached(from) && isReached(to),
    async move(event, edited) {
      const { moveEvent } = await import('./move_event.ts');
      return moveEvent(services, await opened.run(), event, edited);
    },
  });
  // A demo can still move events, but never takes up old moves.
  if (isDemo) return;
  const passes = new SerialQueue();
  const resume = () =>
    passes.run(async () => {
      // Without the file no move was ever noted, and the transfer code need not be loaded.
      if (!(await databases.exists('event_transfers.db'))) return;
      const failures = await (await opened.run()).resumeTransfers();
      for (const text of failures) services.get(toastCenterKey).showErrorToast(text);
    });
  const changes = [
    services.get(syncQueueManagerKey).revision,
    services.get(appSettingsKey).syncScopeRevision,
  ];
  // Listeners wait for no promise, so a failure is logged here instead of going unhandled.
  const goOn = () => void resume().catch(error => console.error('[EventTransfer]', error));
  // Until the mover is open nothing happens: the pass at the start opens it if there are noted
  // moves.
  for (const change of changes) change.listen(() => transfer?.isWaitingForCloud && goOn());
  // Each user has moves of their own.
  services.find(userManagerKey)?.sessionChangeCount.listen(goOn);
  services.get(appMomentsKey).join('EventTransfer', { started: resume, back: resume });
}
