import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { holidayCategoryId, solarTermCategoryId } from '../../events/range/builtin_day_key.ts';
import { routineCategories } from '../../events/range/placed_item.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';

export interface HiddenItems {
  readonly hint: string;
  readonly action: { readonly label: string; readonly run: () => unknown };
}

/** Calendars that are switched off for everybody at first, since each date names its festival itself. */
const namedByDates: ReadonlySet<string> = new Set([holidayCategoryId, solarTermCategoryId]);

/**
 * Says how much hidden calendars have on days that look empty, and shows these calendars again. Else it would seem as
 * if everything was lost.
 */
export function hiddenItems(services: Services, first: DateTime, last = first): HiddenItems | undefined {
  const calendars = services.get(calendarAccountManagerKey);
  const hidden = new Set<CalendarCategory>();
  let count = 0;
  const filter = { showHidden: true, isView: true };
  for (const { categoryId } of services.get(agendaItemsKey).viewEntriesOfRange(first, last, filter)) {
    const calendar = calendars.findCalendarCategory(categoryId);
    // A user hides routine items to see less of every day, and does not miss them.
    if (!calendar || calendar.isEnabled || routineCategories.has(categoryId)) continue;
    if (namedByDates.has(categoryId)) continue;
    // One press hides all calendars of an account: so they come back together, with those that have nothing on these
    // days.
    const all = calendars.findAccount(calendar.accountId)?.calendars ?? [];
    const others = all.filter(({ id }) => !namedByDates.has(id));
    const areAllHidden = others.every(({ isEnabled }) => !isEnabled);
    for (const one of areAllHidden ? [calendar, ...others] : [calendar]) hidden.add(one);
    count++;
  }
  if (count === 0) return undefined;
  const show = () =>
    storedOrTold(services, () =>
      calendars.updateCategoriesAndSync([...hidden], current => current.copyWith({ isEnabled: true })),
    );
  return { hint: `隐藏的日历里有 ${count} 项`, action: { label: '显示', run: show } };
}
