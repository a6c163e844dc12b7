import type { DateTime } from '../../base/time/date_time.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import type { ItemPanels, ItemPlace, ItemRef } from './item_panels.ts';

export interface ItemPaneProps {
  /**
   * The day that the rest of the pane shows. When it becomes another one, the item closes: the user wants to see the
   * day.
   */
  readonly day: DateTime;
}

interface PaneNeeds extends ItemPaneProps {
  readonly panels: ItemPanels;
}

interface PaneItem {
  readonly ref: ItemRef;
  readonly anchor: Anchor | undefined;
}

/** Whether a part of the page shows an item, and which. */
export class ItemPaneState extends ViewState<PaneNeeds> implements ItemPlace {
  item: PaneItem | null = null;

  override start(): void {
    this.own(this.props.panels.addPane(this));
  }

  override propsChanged({ day }: PaneNeeds): void {
    if (!day.isSameDay(this.props.day)) this.closeItem();
  }

  showItem(ref: ItemRef, anchor?: Anchor): void {
    this.update(() => {
      this.item = { ref, anchor };
    });
  }

  closeItem(): void {
    if (!this.item) return;
    this.update(() => {
      this.item = null;
    });
  }
}
