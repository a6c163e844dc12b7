import type { Color } from '../look/color.ts';
import type { Anchor } from '../menus/menu_place.ts';
import type { MenuIcon } from '../menus/menu_section.ts';

/** What a page can be narrowed to: a view with its icon, or a list or group with its colour. */
export interface PanelItem {
  /** Tells the item from all others of its panel. */
  readonly key: string;
  readonly label: string;
  readonly icon?: MenuIcon | undefined;
  readonly color?: Color | undefined;
  /** The number at the end of the row. 0 is not shown. */
  readonly count: number;
  /** How deep the item lies in others. */
  readonly indent?: number | undefined;
  readonly selected: boolean;
  /** A hint that says more than the label. */
  readonly tooltip?: string | undefined;
  readonly onChoose: () => void;
  /** Whether something is being done with the item. */
  readonly isBusy?: boolean | undefined;
  /** Opens the menu of the item. */
  readonly onMore?: ((place: Anchor) => void) | undefined;
}
