import type { CalendarEvent } from '../model/calendar_event.ts';
import { defaultAccountId } from './built_in_calendars.ts';
import type { CalendarAccountManager } from './calendar_account_manager.ts';
import { CalendarCategory } from './calendar_category.ts';

interface StoredEvents {
  whenLoaded(): Promise<void>;
  readonly events: readonly CalendarEvent[];
}

/**
 * When the file of the calendars was lost or damaged, events may stand in calendars that nobody knows any more, and
 * would be shown nowhere. Gives the calendars that were made for them. Without damage, such events are what a deleted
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
