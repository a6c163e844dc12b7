import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { courseCategoryId } from '../../courses/lessons_of_days/lesson_item.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { itemOverlapsRange } from '../../events/range/item_days.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';

/**
 * Events, todos and lessons that take time between two moments. What ends at the first or begins at the second does
 * not.
 */
export function busyEntries(services: Services, start: DateTime, end: DateTime): readonly ViewEntry[] {
  return services
    .get(agendaItemsKey)
    .viewEntriesOfRange(start.date, end.date)
    .filter(
      entry =>
        !entry.allDay &&
        isAppointment(services, entry) &&
        itemOverlapsRange(entry, start, end, { wholeMinute: true }),
    );
}

/** Whether an entry takes time. Festivals, notes and records only stand on their day. */
export function isAppointment(
  services: Services,
  { id, categoryId }: Pick<ViewEntry, 'id' | 'categoryId'>,
): boolean {
  return categoryId === courseCategoryId || !services.get(agendaItemsKey).otherItem(id);
}
