import type { Services } from '../../../app_state/services.ts';
import { presenterKey } from '../../../ui_common/dialogs/presenter.ts';
import { tellNotStored } from '../../../ui_common/feedback/stored_or_told.ts';
import { isPresetAccountId } from '../built_in_calendars.ts';
import type { CalendarCategory } from '../calendar_category.ts';
import { calendarDeleter } from '../calendar_deleter.ts';

/**
 * Whether the user may delete the calendar. One of a linked account would come back with the next list of its server:
 * it is switched off instead.
 */
export function canDeleteCalendar({ isDeletable, accountId }: CalendarCategory): boolean {
  return isDeletable && isPresetAccountId(accountId);
}

/** Asks the user, and says what would be lost. */
async function confirmDeleteCalendarCategory(
  services: Services,
  category: CalendarCategory,
): Promise<boolean> {
  if (!category.isDeletable) return false;
  const { name } = category;
  const loss = await calendarDeleter(services).countLostEvents(category);
  const consequence =
    loss === null
      ? '其中的日程会保留，另一个账号也在显示这个日历。'
      : `这会同时删除该分类下的全部 ${loss} 条日程，且不可撤销。`;
  return services
    .get(presenterKey)
    .showDeleteConfirmDialog(`确认删除「${name}」吗？\n\n${consequence}`, '删除日历分类');
}

/** Deletes a calendar with its events, once the user has agreed. True when it is gone. */
export async function deleteCalendar(services: Services, category: CalendarCategory): Promise<boolean> {
  const { id, accountId } = category;
  try {
    if (!(await confirmDeleteCalendarCategory(services, category))) return false;
    await calendarDeleter(services).deleteCalendarCategory(id, { accountId });
    return true;
  } catch (error) {
    tellNotStored(services, error, '没有删除，请重试');
    return false;
  }
}
