/*
 * Sets up the shared objects of the calendar's interface and provides them under their keys, so
 * that other folders reach them through `Services` without importing the classes.
 */
import type { FolderStart } from '../app_state/folder_start.ts';
import type { Services } from '../app_state/services.ts';
import { calendarInSightKey } from '../events/operations/calendar_in_sight.ts';
import { itemOpenerKey, openItemByIdKey } from '../events/range/item_opener.ts';
import { dayMarkSourcesKey } from '../month_grid/cell/day_marks.ts';
import { DaySelection, selectedDayKey } from '../month_grid/grid/day_selection.ts';
import { dayMarksOf } from './day/day_marks_of.ts';
import { openItemById } from './items/open_item_by_id.ts';
import { CalendarPages, calendarPagesKey } from './page/calendar_pages.ts';
import { followToday } from './page/follow_today.ts';
import { ItemPanels, itemPanelsKey } from './panel/item_panels.ts';
import { hourHeightKey, usualHourHeight } from './time_grid/hour_height.ts';

export function startCalendarUi(services: Services): FolderStart {
  // One object answers to two keys: whoever opens items through `itemOpenerKey` works on the same
  // panels as the users of `itemPanelsKey`.
  const panels = new ItemPanels(services);
  // Also provided twice, so that the pages and the calendar in sight cannot differ.
  const pages = new CalendarPages();
  services
    .provide(itemPanelsKey, panels)
    .provide(itemOpenerKey, panels)
    .provide(openItemByIdKey, id => openItemById(services, id))
    .provide(selectedDayKey, new DaySelection())
    .provide(dayMarkSourcesKey, dayMarksOf(services))
    .provide(calendarPagesKey, pages)
    .provide(calendarInSightKey, pages)
    .provide(hourHeightKey, usualHourHeight());
  // Comes after the chain, when everything above can be found in `services`.
  followToday(services);
  return {};
}
