import { Weekday } from '../../app_state/enumerations.ts';
import type { Services } from '../../app_state/services.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { calendarAccountManagerKey } from '../calendars/calendar_account_manager.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import type { EventCalendars } from '../store/queueable_events.ts';
import { describeRecurrenceRule } from '../texts/repeat_text.ts';
import { isLocalAccountCategory } from './calendar_rights.ts';

/**
 * Turns a repeat on all workdays into one from Monday to Friday for the calendars of other programs, which know no
 * statutory days. It is stored here like that, too: the next answer of a server would make that of it anyway.
 */
export function withPlainWorkdays(calendars: EventCalendars, event: CalendarEvent): CalendarEvent {
  const { start, end, recurrence: rule } = event;
  if (!rule?.dateFilter || isLocalAccountCategory(calendars, event.categoryId)) return event;
  const recurrence = rule.withoutDateFilter();
  const weekdays = recurrence.byWeekdays?.map(weekday => Weekday.indexOf(weekday) + 1);
  // An event that was set on a day off begins with the next workday.
  const days =
    start && weekdays ? [0, 1, 2, 3, 4, 5].find(count => weekdays.includes(start.addDays(count).weekday)) : 0;
  return event.copyWith({ recurrence, start: start?.addDays(days ?? 0), end: end?.addDays(days ?? 0) });
}

export function tellPlainWorkdays(services: Services, event: CalendarEvent): void {
  const { recurrence } = withPlainWorkdays(services.get(calendarAccountManagerKey), event);
  if (!recurrence || recurrence === event.recurrence) return;
  const days = describeRecurrenceRule(recurrence.copyWith({ until: null, count: null }), event);
  services.get(toastCenterKey).showToast(`这个日历不认识法定节假日，改为按「${days}」重复`);
}
