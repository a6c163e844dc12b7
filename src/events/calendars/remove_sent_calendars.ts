import type { KeptRecords } from '../../cloud/synced_kind.ts';
import {
  canonicalBuiltInId,
  defaultAccountCategories,
  isBuiltInAccountId,
  isPresetAccountId,
  specialAccountId,
} from './built_in_calendars.ts';
import type { CalendarAccountManager } from './calendar_account_manager.ts';
import type { CalendarCategory } from './calendar_category.ts';
import type { CategoryEvents } from './category_events.ts';
import { deletedStarterIds } from './deleted_starters.ts';

/**
 * An account leaves this device with its calendars. Those stay in which something is left. The next one finds the starters
 * as on a new device, whatever was deleted or renamed.
 */
export async function removeSentCalendars(
  calendars: CalendarAccountManager,
  events: CategoryEvents,
  kept: KeptRecords,
): Promise<void> {
  for (const { id } of calendars.allCalendarCategories.filter(isFeedOfCloud)) {
    await events.deleteEventsOfCategory(id);
  }
  await calendars.changeCategories((stored, now) => {
    const left = stored.flatMap(category => {
      const { id, accountId, remoteId } = category;
      if (isFeedOfCloud(category)) return [];
      if (!isBuiltInAccountId(accountId) || remoteId.trim() === '' || kept.has(id)) return category;
      const isUsed = events.eventsOfCategory(id).length > 0;
      if (isUsed && kept.forSameAccount) return category;
      return isUsed || accountId === specialAccountId ? asNew(category) : [];
    });
    const deletedIds = deletedStarterIds(left);
    const starters = defaultAccountCategories(now).flatMap(starter => {
      const present = left.find(category => canonicalBuiltInId(category) === starter.id);
      return present ?? (deletedIds.includes(starter.id) ? [] : starter);
    });
    return [...starters, ...left.filter(category => !starters.includes(category))];
  });
}

/** Its events are read at its address, and are no records of the account. */
function isFeedOfCloud({ accountId, remoteId }: CalendarCategory): boolean {
  return isPresetAccountId(accountId) && !isBuiltInAccountId(accountId) && remoteId.trim() !== '';
}

/** As nobody has changed it yet. */
function asNew(category: CalendarCategory): CalendarCategory {
  const { createdAt: updatedAt } = category;
  return category.copyWith({ remoteId: '', ctag: null, syncStatus: 'pending', updatedAt });
}
