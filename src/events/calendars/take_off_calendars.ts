import { withStarters } from '../../cloud/starters.ts';
import {
  canonicalBuiltInId,
  categoryAsItCame,
  defaultAccountCategories,
  defaultCategoryId,
  isBuiltInAccountId,
  isPresetAccountId,
  specialAccountId,
} from './built_in_calendars.ts';
import type { CalendarAccountManager } from './calendar_account_manager.ts';
import type { CalendarCategory } from './calendar_category.ts';
import type { CategoryEvents } from './category_events.ts';
import { deletedStarterIds } from './deleted_starters.ts';

/**
 * Takes the calendars of an account off this device. The next account finds the starters as on a new device, whatever
 * was deleted or renamed.
 */
export async function takeOffCalendars(
  calendars: CalendarAccountManager,
  events: CategoryEvents,
  goes: (category: CalendarCategory) => boolean,
): Promise<void> {
  for (const { id } of calendars.allCalendarCategories.filter(isFeedOfCloud)) {
    await events.deleteEventsOfCategory(id);
  }
  await calendars.deletedCategories.forgetNames();
  await calendars.changeCategories((stored, now) => {
    const isOfCloud = ({ accountId }: CalendarCategory) => isBuiltInAccountId(accountId);
    const staying = stored.filter(isOfCloud).flatMap(category => {
      if (!goes(category)) return category;
      // What shows in the special calendars is no ordinary event, and needs its calendar.
      const isSpecial = category.accountId === specialAccountId && categoryAsItCame(category);
      return isSpecial ? asNew(isSpecial) : [];
    });
    // The default calendar may still have to tell the cloud of deleted starters.
    const deletedIds = deletedStarterIds(staying);
    const starters = defaultAccountCategories(now).filter(({ id }) => !deletedIds.includes(id));
    const left = withStarters(staying, starters, nameOf);
    return [...left, ...stored.filter(category => !isOfCloud(category) && !isFeedOfCloud(category))];
  });
}

/** Brings back the calendars of an account that has returned to this device. */
export async function takeInCalendars(
  calendars: CalendarAccountManager,
  events: CategoryEvents,
  own: readonly CalendarCategory[],
  deletedIds: ReadonlySet<string>,
): Promise<void> {
  const returned = new Map(own.map(category => [nameOf(category), category]));
  const gone = new Set([...deletedStarterIds(own), ...deletedIds]);
  let replaced: readonly CalendarCategory[] = [];
  await calendars.changeCategories(stored => {
    const left = stored.flatMap(category => {
      if (!isBuiltInAccountId(category.accountId)) return category;
      return gone.has(nameOf(category)) ? [] : (returned.get(nameOf(category)) ?? category);
    });
    const present = [...new Set([...left, ...own])];
    replaced = stored.filter(category => present.every(({ id }) => id !== category.id));
    return present;
  });
  // What was noted in them while the account was away would be shown nowhere.
  for (const { id } of replaced) await events.moveEventsToCategory(id, defaultCategoryId);
}

/** The name of a calendar that is the same on all devices. */
function nameOf(category: CalendarCategory): string {
  return canonicalBuiltInId(category) ?? category.id;
}

/**
 * Whether the calendar is a subscription that the cloud knows. Its events are read at its address, and are no records
 * of the account.
 */
function isFeedOfCloud({ accountId, remoteId }: CalendarCategory): boolean {
  return isPresetAccountId(accountId) && !isBuiltInAccountId(accountId) && remoteId.trim() !== '';
}

/** The calendar as if nobody had changed it yet. */
function asNew(category: CalendarCategory): CalendarCategory {
  const { createdAt: updatedAt } = category;
  return category.copyWith({ remoteId: '', ctag: null, syncStatus: 'pending', updatedAt });
}
