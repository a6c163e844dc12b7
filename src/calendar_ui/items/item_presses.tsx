/*
 * Connects presses in a month to the opener, the item menu and the day popup.
 */
import type { Services } from '../../app_state/services.ts';
import { itemOpenerKey } from '../../events/range/item_opener.ts';
import type { MonthPageActions } from '../../month_grid/grid/month_page_options.ts';
import { showDayInfoPopup } from '../day/show_day_info_popup.tsx';
import { openItemMenu } from './open_item_menu.tsx';

/** What presses do on the items of any month. */
export function itemPresses(services: Services) {
  return {
    onItemPressed: (item, bar, day) => services.get(itemOpenerKey).openItem(item, bar, day),
    onItemMenu: (entry, day, point) => void openItemMenu(services, { entry, day, point }),
    // No popup options are passed, so an empty day offers to create something, as is the default
    // there.
    onHiddenPressed: (day, label) => void showDayInfoPopup(services, day, label),
  } satisfies MonthPageActions;
}
