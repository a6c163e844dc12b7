import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { ServiceKey, type Services } from '../../app_state/services.ts';
import type { Cancel } from '../../base/time/clock.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import type { ItemOpener } from '../../events/range/item_opener.ts';
import { findSpecialDay } from '../../special_days/events/find_special_days.ts';
import { specialDayPageKey } from '../../special_days/events/special_days_pages.ts';
import { openLayersKey } from '../../ui_common/dialogs/open_layers.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';

/** Names an item. Everything else is read anew from where it is stored. */
export type ItemRef = Parameters<ItemOpener['openItem']>[0];

/** Where opened items are shown. */
export interface ItemPlace {
  showItem(item: ItemRef, anchor?: Anchor): void;
  closeItem(): void;
}

/** Opens items in the pane beside the month where there is one, else over the page. */
export class ItemPanels implements ItemOpener {
  /** Shows an item over whatever is open. Set by the home page. */
  overPage: ItemPlace['showItem'] = () => {};
  /** The panes in sight, the newest last. */
  private panes: readonly ItemPlace[] = [];

  constructor(private readonly services: Services) {}

  openItem(item: ItemRef, anchor?: Anchor, day?: DateTime): void {
    const other = this.services.get(agendaItemsKey).otherItem(item.id);
    if (other?.open) other.open({ anchor, day });
    else if (other && !other.item) this.services.get(toastCenterKey).showOverlayToast(other.goneText);
    else this.showInfo(item, anchor);
  }

  /**
   * Shows an item to read, also a note or a record, whose own page is for writing. Special days have a page to read,
   * unless they are over.
   */
  showInfo(item: ItemRef, anchor?: Anchor): void {
    if (findSpecialDay(this.services, item.id)) {
      this.services.get(pageOpenerKey).open(specialDayPageKey, item.id);
      return;
    }
    const pane = this.panes.at(-1);
    // A pane would stay behind the dialog or page in which the item was pressed.
    if (pane && this.services.get(openLayersKey).depth === 0) pane.showItem(item, anchor);
    else this.overPage(item, anchor);
  }

  /** Closes the item in the pane, and shows again what lies beneath. */
  closePane(): void {
    this.panes.at(-1)?.closeItem();
  }

  addPane(pane: ItemPlace): Cancel {
    this.panes = [...this.panes, pane];
    return () => {
      this.panes = this.panes.filter(other => other !== pane);
    };
  }
}

export const itemPanelsKey = new ServiceKey<ItemPanels>('itemPanels');
