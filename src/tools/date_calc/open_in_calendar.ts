/*
 * Takes a date from a calculator to the calendar if a handler for that is registered, and
 * otherwise shows a toast, so callers need not check first.
 */
import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { calendarPagesKey } from '../../calendar_ui/page/calendar_pages.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';

/** Leaves the tool and shows a day in the calendar. */
export function openInCalendar(services: Services, date: DateTime): void {
  const { openCalendarAtDate } = services.get(calendarPagesKey);
  if (openCalendarAtDate) openCalendarAtDate(date);
  else services.get(toastCenterKey).showToast('请在主窗口中打开日历');
}
