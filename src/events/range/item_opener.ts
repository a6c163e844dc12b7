import { ServiceKey } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import type { ViewEntry } from './view_entry.ts';

/** Opens what the user pressed in a month, a list or a notice. It knows items by their id, never by their title. */
export interface ItemOpener {
  /**
   * Opens an item at the control that was pressed, where there is room; else over the page. `day` is the one on which
   * it was pressed.
   */
  openItem(entry: Pick<ViewEntry, 'id' | 'kind' | 'categoryId'>, anchor?: Anchor, day?: DateTime): void;
}

export const itemOpenerKey = new ServiceKey<ItemOpener>('itemOpener');

/**
 * Opens an item for notices, which know only the id. False when there is nothing to open: the item, or that day of it,
 * is gone.
 */
export type OpenItemById = (id: string) => Promise<boolean>;

export const openItemByIdKey = new ServiceKey<OpenItemById>('openItemById');
