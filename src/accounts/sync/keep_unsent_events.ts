import { dataNoticesKey } from '../../app_state/data_notices.ts';
import type { Services } from '../../app_state/services.ts';
import { syncQueueManagerKey } from '../../cloud/queue/sync_queue_manager.ts';
import { defaultCategoryId } from '../../events/calendars/built_in_calendars.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { isMarkedUnsent } from '../../events/model/sync_record.ts';
import { seriesNeedsOf } from '../../events/operations/series_needs.ts';
import { detachedExceptionsOf, seriesLink } from '../../events/series/detached_exceptions.ts';
import { asOwn } from '../../events/store/give_up_change.ts';

/**
 * For a calendar that its server has no more. What was changed here and never arrived there, nobody else has: it goes into
 * the app's own calendar, a series with all its days, and the user hears of it.
 */
export async function keepUnsentEvents(services: Services, { id, name }: CalendarCategory): Promise<void> {
  const needs = seriesNeedsOf(services);
  const count = await needs.events.change(async edit => {
    const events = needs.events.eventsOfCategory(id);
    // The rows say it also where the queue was emptied, and the events could not be stored.
    const unsent = events.filter(isMarkedUnsent);
    const kept = new Map(unsent.map(event => [event.id, asOwn(event)]));
    for (const series of unsent) {
      const days = detachedExceptionsOf(series, { ...needs, events });
      if (days.length > 0) kept.set(series.id, asOwn(series).copyWith({ icsUid: series.id }));
      for (const { event, date } of days)
        kept.set(event.id, asOwn(event).copyWith(seriesLink(series.id, date)));
    }
    for (const event of kept.values()) edit.saveEvent(event.id, () => event, { touch: false });
    // Nobody is there to take it.
    if (unsent.length > 0) await services.get(syncQueueManagerKey).cancelCalendarSyncTasks([id]);
    return unsent.length;
  });
  if (count === 0) return;
  const own = services.get(calendarAccountManagerKey).findCalendarCategory(defaultCategoryId)?.name ?? '默认';
  const text = `日历「${name}」在别处被删除了，其中 ${count} 个还没有同步的日程已移到「${own}」`;
  services.get(dataNoticesKey).tell(`unsent ${id}`, text);
}
