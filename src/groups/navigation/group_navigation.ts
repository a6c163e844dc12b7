import type { Color } from '../../ui_common/look/color.ts';
import type { Anchor, Point } from '../../ui_common/menus/menu_place.ts';
import type { MenuIcon } from '../../ui_common/menus/menu_section.ts';

/** What a list can be narrowed to: a view, a group or a tag. */
export interface GroupNavigationItem {
  /** Tells it from all others of its navigation: view:starred, group:UUID, tag:工作. */
  readonly key: string;
  readonly label: string;
  /** Of a view. */
  readonly icon?: MenuIcon | undefined;
  /** Of a group or a tag. */
  readonly color?: Color | undefined;
  readonly count: number;
  /** How deep a group lies in others. */
  readonly indent?: number | undefined;
  readonly selected: boolean;
  /** Says more than the label. */
  readonly tooltip?: string | undefined;
  readonly onChoose: () => void;
  /** Opens its menu. */
  readonly onMore?: ((place: Anchor | Point) => void) | undefined;
}

/** The key of the default group, which neither moves nor goes. */
export const defaultGroupKey = 'group:';

/** All that the panel beside a list and the menu of a narrow window offer. */
export interface GroupNavigation {
  /** 便签 */
  readonly title: string;
  readonly views: readonly GroupNavigationItem[];
  /** The default group is the first. */
  readonly groups: readonly GroupNavigationItem[];
  readonly tags: readonly GroupNavigationItem[];
  readonly onNewGroup: () => void;
  readonly onManageGroups: () => void;
  /** Places among the groups without the default one: of the group, and of the gap where it was let go. */
  readonly onReorderGroups: (from: number, gap: number) => Promise<void>;
  /** 批量整理便签 */
  readonly batchLabel: string;
  readonly onBatchOrganise: () => void;
  readonly onEditTag: (tag: string) => void;
  readonly onManageTags?: (() => void) | undefined;
  /** Where several tags can be chosen at once. */
  readonly multipleTags?: { readonly isOn: boolean; readonly toggle: () => void } | undefined;
}
