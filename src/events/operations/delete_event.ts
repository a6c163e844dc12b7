import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { CalendarItem } from '../model/calendar_item.ts';
import { deleteFromEventSeries } from '../series/edit_event_series.ts';
import { daysOfSeries } from '../series/series_days.ts';
import type { SeriesScope } from '../series/series_item.ts';
import { showsAllDays } from '../special_days/anniversary_milestones.ts';
import { isReadOnlyCategory } from './calendar_rights.ts';
import { seriesNeedsOf } from './series_needs.ts';
import { chooseDeletionScope, confirmItemDeletion } from './series_scope.ts';
import { changeAllDays, singleDaysOf } from './single_day_series.ts';

/**
 * Deletes an event, or of a series the days that the user chooses. The label says what kind of event it is. False when
 * nothing was deleted: the user has turned away, or has been told why.
 */
export async function deleteEventWithScope(
  services: Services,
  id: string,
  kindLabel = '日程',
): Promise<boolean> {
  const { events, calendars } = seriesNeedsOf(services);
  const presenter = services.get(presenterKey);
  const refuse = (reason: string) => {
    services.get(toastCenterKey).showOverlayToast(reason);
    return false;
  };
  const seriesId = events.seriesIdOf(id);
  const [shown, series] = [events.getEvent(id), events.getEvent(seriesId)];
  if (!shown?.start || !series) return refuse('这个日程已被删除');
  if (isReadOnlyCategory(calendars, shown.categoryId)) return refuse('只读日历不支持删除');

  const { start: date } = shown;
  const title = shown.displayTitle(services.get(deviceKey).clock.today.year);
  if (shown.milestoneDays !== null) {
    const isMeant = await confirmItemDeletion(presenter, { title, kindLabel: '天数纪念' });
    return isMeant && (await storedOrTold(services, () => events.deleteEvent(id))) !== null;
  }
  const days = singleDaysOf(services, shown);
  const isSingleDay = days.length > 0;
  const scope =
    series.recurrence && !showsAllDays(series)
      ? (await confirmItemDeletion(presenter, { title, kindLabel })) && 'all'
      : await chooseDeletionScope(services, { series, date, title, kindLabel, isSingleDay });
  if (!scope) return false;

  const isDeleted = await storedOrTold(services, async () => {
    if (!isSingleDay || scope !== 'all') return deleteEventDay(services, { id, date }, scope);
    await changeAllDays(services, singleDaysOf(services, shown), null);
    return true;
  });
  if (isDeleted) services.get(toastCenterKey).say(`已删除，${title}`);
  return isDeleted === false ? refuse('这个日程已被删除') : isDeleted === true;
}

/** Deletes days of an event as it is stored by then. False when it no longer has the day that the user saw. */
export function deleteEventDay(services: Services, day: ShownDay, scope: SeriesScope): Promise<boolean> {
  const needs = seriesNeedsOf(services);
  const seriesId = needs.events.seriesIdOf(day.id);
  return needs.events.change(edit => {
    const stored = edit.getEvent(seriesId);
    const isThere = stored && (scope === 'all' || hasShownDay(needs.expander, stored, day));
    return isThere ? deleteFromEventSeries(edit, needs, { seriesId, date: day.date, scope }) : false;
  });
}

interface ShownDay {
  /** The id under which it was shown: that of its series, or one with its date. */
  readonly id: string;
  readonly date: DateTime;
}

/** Whether the stored item still has the day that the user saw. One that does not repeat may have moved meanwhile. */
export function hasShownDay(
  expander: RecurrenceExpander,
  stored: CalendarItem,
  { id, date }: ShownDay,
): boolean {
  const isPlain = !stored.recurrence && stored.id === id;
  return isPlain || daysOfSeries(expander, stored, date, date).length > 0;
}
