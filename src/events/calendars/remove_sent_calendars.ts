import { withoutAccount } from '../../cloud/starters.ts';
import type { KeptRecords } from '../../cloud/synced_kind.ts';
import {
  canonicalBuiltInId,
  categoryAsItCame,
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
    const isOfCloud = ({ accountId }: CalendarCategory) => isBuiltInAccountId(accountId);
    const isUsed = ({ id, accountId }: CalendarCategory) =>
      accountId === specialAccountId || events.eventsOfCategory(id).length > 0;
    const staysAsItIs = (category: CalendarCategory) =>
      !category.remoteId.trim() || kept.has(category.id) || (kept.forSameAccount && isUsed(category));
    // The default calendar may still have to tell of them.
    const deletedIds = deletedStarterIds(stored.filter(staysAsItIs));
    const left = withoutAccount(stored.filter(isOfCloud), {
      kept,
      starters: defaultAccountCategories(now).filter(({ id }) => !deletedIds.includes(id)),
      nameOf: category => canonicalBuiltInId(category) ?? category.id,
      isUsed,
      asNew,
    });
    return [...left, ...stored.filter(category => !isOfCloud(category) && !isFeedOfCloud(category))];
  });
}

/** Its events are read at its address, and are no records of the account. */
function isFeedOfCloud({ accountId, remoteId }: CalendarCategory): boolean {
  return isPresetAccountId(accountId) && !isBuiltInAccountId(accountId) && remoteId.trim() !== '';
}

/** As nobody has changed it yet. */
function asNew(category: CalendarCategory): CalendarCategory {
  const { createdAt: updatedAt } = category;
  const marks = { remoteId: '', ctag: null, syncStatus: 'pending', updatedAt } as const;
  return (categoryAsItCame(category) ?? category).copyWith(marks);
}
