import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { recurrenceExpanderKey } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { calendarAccountManagerKey } from '../calendars/calendar_account_manager.ts';
import type { CalendarCategory } from '../calendars/calendar_category.ts';
import type { CalendarItem } from '../model/calendar_item.ts';
import { TodoItem } from '../model/todo_item.ts';
import { daysOfSeries } from '../series/series_days.ts';
import { editorDateLabel } from '../texts/item_time_text.ts';
import { calendarInSightKey } from './calendar_in_sight.ts';

/** The calendar and the time of an item, as far as they are new. */
interface NewPlace {
  /** Given where nothing else names what was saved. */
  readonly title?: string;
  readonly categoryId?: string | undefined;
  /** The start on the device's clock. */
  readonly start?: DateTime | null | undefined;
  readonly allDay?: boolean;
  readonly isTodo?: boolean;
}

export function newPlaceOf(item: CalendarItem, before?: CalendarItem, start = item.deviceStart()): NewPlace {
  const { categoryId, allDay } = item;
  const staysOnDay = before && before.deviceStart()?.epochDay === start?.epochDay;
  return {
    categoryId: categoryId === before?.categoryId ? undefined : categoryId,
    start: staysOnDay ? undefined : start,
    allDay,
    isTodo: item instanceof TodoItem,
  };
}

interface MovedItem {
  /** The item or one of its days, as the user saw it. */
  readonly shown: CalendarItem;
  /** The item or day as the user wants it to be. */
  readonly edited: CalendarItem;
  /** What the item has become: one of its own, or a series. */
  readonly stored: CalendarItem;
}

export function tellWhereMoved(services: Services, { shown, edited, stored }: MovedItem): void {
  const start = edited.start && firstShownStart(services, stored, edited.start);
  tellWhereHidden(services, newPlaceOf(edited, shown, start && edited.deviceStart(start)));
}

/**
 * The first day from `from` on that the item is shown. What is set on a day off for all workdays begins with the next
 * one.
 */
export function firstShownStart(services: Services, item: CalendarItem, from: DateTime): DateTime {
  const expander = services.get(recurrenceExpanderKey);
  return daysOfSeries(expander, item, from, from.addDays(31))[0] ?? from;
}

/** Tells where an item was saved if that is out of sight: it would seem lost, and people would enter it again. */
export function tellWhereHidden(services: Services, place: NewPlace): void {
  const { title, categoryId, start, allDay = false, isTodo = false } = place;
  const calendar = services.get(calendarInSightKey);
  // Away from the calendar, a todo stands in the lists of todos.
  if (isTodo && !calendar.isOpen) return;
  const toasts = services.get(toastCenterKey);
  const hidden = categoryId && hiddenCalendar(services, categoryId);
  if (hidden) {
    const isSilent = !hidden.isEnabled;
    toasts.showToast(`已保存到「${hidden.name}」，这个日历现在没有显示${isSilent ? '，也不会提醒' : ''}`);
  } else if (start === null) toasts.showToast('已保存到待办，没有日期');
  else if (start && !calendar.showsDay(start)) {
    const { today } = services.get(deviceKey).clock;
    const label = editorDateLabel({ start, end: null, allDay }, { currentYear: today.year });
    toasts.showToast(`${title ? `「${title}」` : ''}已安排在${label}`, {
      action: { label: '查看', run: () => calendar.openDay(start) },
    });
  }
}

export function hiddenCalendar(services: Services, categoryId: string): CalendarCategory | null {
  const category = services.get(calendarAccountManagerKey).findCalendarCategory(categoryId);
  const { singledOut } = services.get(calendarInSightKey);
  const isShown = singledOut?.size ? singledOut.has(categoryId) : category?.isEnabled;
  return isShown ? null : category;
}
