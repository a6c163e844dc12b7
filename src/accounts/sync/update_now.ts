import type { Services } from '../../app_state/services.ts';
import { syncQueueManagerKey } from '../../cloud/queue/sync_queue_manager.ts';
import type { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { SqlError } from '../../platform/sqlite.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { accountSyncKey } from './account_sync.ts';

/** Does what 更新 in the menu of a calendar says. Resolves when it has ended; the user hears of a failure. */
export async function updateCalendar(services: Services, category: CalendarCategory): Promise<void> {
  const { id, accountId, calendarUrl } = category;
  const sync = services.get(accountSyncKey);
  await orTold(services, accountId, async () => {
    if (await sync.pullCategoryEvents(category)) return true;
    // If the user has deleted the calendar meanwhile, or given it another address, nothing is missed.
    const stored = services.get(calendarAccountManagerKey).findCalendarCategory(id, accountId);
    return stored?.calendarUrl !== calendarUrl;
  });
}

/** Does what 更新 in the menu of an account says, for all of it. */
export async function updateAccount(services: Services, account: CalendarAccount): Promise<void> {
  const sync = services.get(accountSyncKey);
  await orTold(services, account.id, async () => {
    await sync.syncAccountOnce(account, { force: true });
    // The server lets the user in, perhaps with a new password: changes that it had refused may arrive now.
    services.get(syncQueueManagerKey).retryFailedTasks();
    return true;
  });
}

async function orTold(services: Services, accountId: string, update: () => Promise<boolean>): Promise<void> {
  let failure: unknown = null;
  try {
    if (await update()) return;
  } catch (error) {
    // The store has told the user why the database refused something.
    if (error instanceof SqlError) return;
    console.error('同步账号失败:', error);
    failure = error;
  }
  const type = services.get(calendarAccountManagerKey).findAccount(accountId)?.type;
  if (!type) return;
  const text = await services.get(accountSyncKey).describeError(type, failure);
  services.get(toastCenterKey).showErrorToast(text);
}
