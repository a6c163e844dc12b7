import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { anchorAt, type Point } from '../../ui_common/menus/menu_place.ts';

/** A long press on an item, or one with the second button. */
interface ItemPress {
  readonly entry: ViewEntry;
  /** The day on which the item was pressed. */
  readonly day: DateTime;
  readonly point: Point;
}

/** Opens the menu of an item. Its code is fetched at the first press: the month itself must be there sooner. */
export async function openItemMenu(services: Services, { entry, day, point }: ItemPress): Promise<void> {
  const { showItemMenu } = await import('./show_item_menu.tsx');
  // Whatever the menu leads to opens in the place of the menu.
  await showItemMenu(services, { entry, day, anchor: anchorAt(point) }, point);
}
