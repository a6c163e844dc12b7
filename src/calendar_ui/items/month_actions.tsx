/*
 * Builds the handlers a month page calls for its items and its days. `itemActions` opens, shows
 * menus and popups, and moves dragged items; `dayActions` creates events and opens the shifts of a
 * day. The handlers keep no state of their own, apart from setting the day in the `selection` they
 * are given.
 */
import { fetchForChange } from '../../app_state/effects.ts';
import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { itemEditorKey } from '../../events/operations/item_editor.ts';
import { itemOpenerKey } from '../../events/range/item_opener.ts';
import type { DaySelection } from '../../month_grid/grid/day_selection.ts';
import type { MonthPageActions } from '../../month_grid/grid/month_page_options.ts';
import { openShiftOfDay } from '../../special_days/shifts/day/open_shift_of_day.tsx';
import { arrangeManagerKey } from '../../special_days/shifts/store/arrange_manager.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { type Anchor, anchorAt } from '../../ui_common/menus/menu_place.ts';
import { type DayPopupOptions, showDayInfoPopup } from '../day/show_day_info_popup.tsx';
import { openItemMenu } from './open_item_menu.tsx';

/** What any month does with its items when they are pressed or dragged. */
export function itemActions(services: Services, popup?: DayPopupOptions) {
  return {
    onItemPressed: (item, bar, day) => services.get(itemOpenerKey).openItem(item, bar, day),
    onItemMenu: (entry, day, point) => void openItemMenu(services, { entry, day, point }),
    onHiddenPressed: (day, label) => void showDayInfoPopup(services, day, label, popup),
    onItemMoved: (item, times) =>
      storedOrTold(services, async () => {
        // The code for moving is only loaded once an item is dropped. Loading happens inside
        // `storedOrTold`, so a failed load goes the same way as a failed change.
        const fetch = () => import('../../events/operations/move_occurrence.ts');
        const { moveOccurrenceWithScope } = await fetchForChange(services, fetch);
        return moveOccurrenceWithScope(services, item, times);
      }),
  } satisfies MonthPageActions;
}

/** What any month makes on its days: events, and other shifts where a plan is shown. */
export function dayActions(services: Services, selection: DaySelection) {
  const createOnDay = (start: DateTime, anchor: Anchor) =>
    void services.get(itemEditorKey).showEventEditor({ start, anchor });
  // Creating an event is passed on as a callback with the same day and anchor, so the shift dialog
  // can offer it in place of a shift.
  const openShift = (day: DateTime, anchor: Anchor) =>
    void openShiftOfDay(services, { day, anchor, createEvent: () => createOnDay(day, anchor) });
  return {
    onDayDoublePressed: createOnDay,
    onDayHeld: openShift,
    onDayMenu(day, point) {
      // `find` allows for the shift service not being there. Without an active plan the press does
      // nothing and the selected day stays as it was.
      if (!services.find(arrangeManagerKey)?.activePlan) return;
      // The day is selected before the dialog opens, so the selection matches the day being
      // changed.
      selection.day = day;
      openShift(day, anchorAt(point));
    },
  } satisfies MonthPageActions;
}
