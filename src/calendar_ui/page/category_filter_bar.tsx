/*
 * Draws a banner that names the calendars in the filter, and nothing while the filter is empty.
 */
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { categoryFilterKey } from '../../events/calendars/category_filter.ts';
import { FilterBanner } from '../../ui_common/rows/filter_banner.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';

/** Says which calendars the user has singled out, and brings the others back. */
export function CategoryFilterBar() {
  const filter = useService(categoryFilterKey);
  const calendars = useService(calendarAccountManagerKey);
  const ids = [...useNotifier(filter)];
  // The filter holds ids only, so a change of `revision` has to redraw the banner even when the
  // filter stays the same.
  useNotifier(calendars.revision);
  if (ids.length === 0) return null;
  // A calendar that is not found is shown by its id.
  const names = ids.map(id => calendars.findCalendarCategory(id)?.name ?? id);
  const intro = names.length === 1 ? '仅显示: ' : '筛选中: ';
  return <FilterBanner text={`${intro}${names.join(' · ')}`} onClear={() => filter.clear()} />;
}
