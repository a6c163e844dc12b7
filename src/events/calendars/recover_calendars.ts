import type { CalendarEvent } from '../model/calendar_event.ts';
import { defaultAccountId } from './built_in_calendars.ts';
import type { CalendarAccountManager } from './calendar_account_manager.ts';
import { CalendarCategory } from './calendar_category.ts';

interface StoredEvents {
  whenLoaded(): Promise<void>;
  readonly events: readonly CalendarEvent[];
}

/**
 * Makes calendars for events whose own ones nobody knows any more, and which would be shown nowhere, and gives these.
 * That happens when the file of the calendars was lost or damaged. Without damage, such events are what a deleted
 * calendar has left.
 */
export async function recoverLostCalendars(
  calendars: CalendarAccountManager,
  store: StoredEvents,
): Promise<readonly CalendarCategory[]> {
  if (!calendars.missesCategories) return [];
  await store.whenLoaded();
  const named = new Set(store.events.map(({ categoryId }) => categoryId));
  const lostIds = [...named].filter(id => !calendars.findCalendarCategory(id));
  const recovered = lostIds.map(
    (id, at) =>
      new CalendarCategory({
        id,
        name: lostIds.length > 1 ? `找回的日历 ${at + 1}` : '找回的日历',
        accountId: defaultAccountId,
      }),
  );
  await calendars.recoverCategories(recovered);
  return recovered;
}
