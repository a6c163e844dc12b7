import { dataNoticesKey } from '../../app_state/data_notices.ts';
import type { Services } from '../../app_state/services.ts';
import { shortened } from '../../base/text/shortened.ts';
import { syncQueueManagerKey } from '../../cloud/queue/sync_queue_manager.ts';
import { defaultCategoryId } from '../../events/calendars/built_in_calendars.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { isMarkedUnsent } from '../../events/model/sync_record.ts';
import { seriesNeedsOf } from '../../events/operations/series_needs.ts';
import { detachedExceptionsOf, seriesLink } from '../../events/series/detached_exceptions.ts';
import { asOwn } from '../../events/store/give_up_change.ts';

/** Keeps the unsent events of a calendar that its server has no more. */
export async function keepUnsentEvents(services: Services, { id, name }: CalendarCategory): Promise<void> {
  // The rows say what is unsent, also after a try that has emptied the queue and could not store the events.
  const count = await keepHere(services, id, isMarkedUnsent);
  if (count === 0) return;
  const text = `日历「${name}」在别处被删除了，其中 ${count} 个还没有同步的日程已移到「${nameOfOwn(services)}」`;
  services.get(dataNoticesKey).tell(`unsent ${id}`, text);
}

/** Keeps an event that somebody else has deleted while the user has changed it here. */
export async function keepDeletedEvent(
  services: Services,
  { id, categoryId, title }: CalendarEvent,
): Promise<void> {
  if ((await keepHere(services, categoryId, event => event.id === id)) === 0) return;
  const name = shortened(title.trim() || '无标题', 20);
  const text = `「${name}」在别处被删除了，你改过的日程已移到「${nameOfOwn(services)}」`;
  services.get(dataNoticesKey).tell(`deleted ${id}`, text);
}

/**
 * Puts events into the app's own calendar, a series with all its days: what was changed here and is gone there, nobody
 * else has. Gives how many there were.
 */
async function keepHere(
  services: Services,
  categoryId: string,
  isKept: (event: CalendarEvent) => boolean,
): Promise<number> {
  const needs = seriesNeedsOf(services);
  return needs.events.change(async edit => {
    const events = needs.events.eventsOfCategory(categoryId);
    const unsent = events.filter(isKept);
    const kept = new Map(unsent.map(event => [event.id, asOwn(event)]));
    for (const series of unsent) {
      const days = detachedExceptionsOf(series, { ...needs, events });
      if (days.length > 0) kept.set(series.id, asOwn(series).copyWith({ icsUid: series.id }));
      for (const { event, date } of days)
        kept.set(event.id, asOwn(event).copyWith(seriesLink(series.id, date)));
    }
    for (const event of kept.values()) edit.saveEvent(event.id, () => event, { touch: false });
    // Nobody is there any more to take these changes.
    await services.get(syncQueueManagerKey).cancelCalendarSyncTasks([categoryId], id => kept.has(id));
    return unsent.length;
  });
}

function nameOfOwn(services: Services): string {
  return services.get(calendarAccountManagerKey).findCalendarCategory(defaultCategoryId)?.name ?? '默认';
}
