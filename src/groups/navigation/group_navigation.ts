import type { PanelItem } from '../../ui_common/side_panel/panel_item.ts';

/** A view, group or tag, with a key such as view:starred, group:UUID or tag:工作. */
export type GroupNavigationItem = PanelItem;

/** All that the panel beside a list and the menu of a narrow window offer. */
export interface GroupNavigation {
  /** Such as 便签. */
  readonly title: string;
  readonly views: readonly GroupNavigationItem[];
  /** The default group comes first; it can neither be moved nor deleted. */
  readonly groups: readonly GroupNavigationItem[];
  readonly tags: readonly GroupNavigationItem[];
  readonly onNewGroup: () => void;
  readonly onManageGroups: () => void;
  /**
   * Called after a drag with the place of the group, and the gap where it was let go. The default group is not counted.
   */
  readonly onReorderGroups: (from: number, gap: number) => Promise<void>;
  /** Such as 批量整理便签. */
  readonly batchLabel: string;
  readonly onBatchOrganise: () => void;
  readonly onEditTag: (tag: string) => void;
  readonly onManageTags?: (() => void) | undefined;
  /** Only where several tags can be chosen at once. */
  readonly multipleTags?: { readonly isOn: boolean; readonly toggle: () => void } | undefined;
}
