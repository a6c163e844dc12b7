import type { CalendarAccountType } from '../../app_state/enumerations.ts';
import type { Services } from '../../app_state/services.ts';
import { StartOnce } from '../../base/async/start_once.ts';
import { calendarMoveLockKey } from '../../cloud/calendar_move_lock.ts';
import { syncQueueManagerKey } from '../../cloud/queue/sync_queue_manager.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { accountSyncKey } from './account_sync.ts';
import type { OutsideAccounts } from './outside_client.ts';

/** Lets accounts of this kind be linked, read and written. `open` is called when the first one is. */
export function addAccounts(
  services: Services,
  type: CalendarAccountType,
  open: () => Promise<OutsideAccounts>,
): void {
  const moves = services.get(calendarMoveLockKey);
  const opened = new StartOnce(open);
  services.get(accountSyncKey).addClient(type, async () => (await opened.run()).client);
  services.get(syncQueueManagerKey).addSender<CalendarEvent>(type, {
    keepsSent: true,
    async send(change) {
      // The move takes the change along, or finds the event changed.
      if (moves.isEventMoving(change.id)) return { isSent: false, text: '日程正在移动，稍后自动重试同步' };
      return (await opened.run()).sender.send(change);
    },
  });
}
