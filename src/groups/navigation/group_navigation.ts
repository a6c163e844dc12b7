import type { PanelItem } from '../../ui_common/side_panel/panel_item.ts';

/** A view, group or tag, with a key such as view:starred, group:UUID or tag:工作. */
export type GroupNavigationItem = PanelItem;

/** All that the panel beside a list and the menu of a narrow window offer. */
export interface GroupNavigation {
  /** 便签 */
  readonly title: string;
  readonly views: readonly GroupNavigationItem[];
  /** The default group is the first, and neither moves nor goes. */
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
