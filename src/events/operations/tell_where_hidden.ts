import type { Services } from '../../app_state/services.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { calendarAccountManagerKey } from '../calendars/calendar_account_manager.ts';
import { categoryFilterKey } from '../calendars/category_filter.ts';

/** What is saved into a calendar that is not shown seems lost, and people enter it again. */
export function tellWhereHidden(services: Services, categoryId: string): void {
  const category = services.get(calendarAccountManagerKey).findCalendarCategory(categoryId);
  const singledOut = services.get(categoryFilterKey).value;
  const isShown = singledOut.size > 0 ? singledOut.has(categoryId) : category?.isEnabled;
  if (!category || isShown) return;
  services.get(toastCenterKey).showToast(`已保存到「${category.name}」，这个日历现在没有显示`);
}
