import { type ReactNode, useEffect } from 'react';
import { tabBarFactorsKey } from '../../app_state/tab_bar_factors.ts';
import { useBothPanes } from '../../ui_common/layout/two_pane_layout.tsx';
import { isPhoneLayout } from '../../ui_common/look/use_phone_layout.tsx';
import { ListWidthSplit } from '../../ui_common/split/list_width_split.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import type { GroupNavigation } from '../navigation/group_navigation.ts';
import { GroupNavigationSplit } from '../navigation/group_navigation_split.tsx';
import styles from './grouped_list_page.module.css';
import { useWideOnSide } from './use_single_pane.tsx';

interface GroupedListPageProps {
  readonly navigation: GroupNavigation;
  /** The preference that keeps the width of the navigation. */
  readonly widthKey: string;
  readonly listWidth: number;
  readonly onListWidthChange: (width: number) => void;
  readonly isSinglePane: boolean;
  /** Whether an item is open. On a single pane it takes the place of the list, and covers what lies around the page. */
  readonly isItemOpen: boolean;
  /** Whether the open item has the page to itself. */
  readonly isItemExpanded: boolean;
  readonly list: (isNavigationVisible: boolean) => ReactNode;
  readonly detail: ReactNode;
}

/**
 * Groups, the list of one of them, and the open item: side by side, as far as there is room. The open item outlives
 * each change of the window.
 */
export function GroupedListPage({
  navigation,
  widthKey,
  listWidth,
  onListWidthChange,
  isSinglePane,
  isItemOpen,
  isItemExpanded,
  list,
  detail,
}: GroupedListPageProps) {
  // A phone has no room for both the list and the open item.
  useBothPanes(isPhoneLayout() ? 'never' : 'always');
  const isWideOnSide = useWideOnSide();
  const detailLook = isWideOnSide ? `${styles.detail} ${styles.above}` : styles.detail;
  const isListCollapsed = isItemOpen && (isSinglePane || isItemExpanded);
  const { isCovered } = useService(tabBarFactorsKey);
  const isCovering = isSinglePane && isItemOpen;

  useEffect(() => {
    isCovered.value = isCovering;
    return () => {
      isCovered.value = false;
    };
  }, [isCovered, isCovering]);

  return (
    <GroupNavigationSplit
      navigation={navigation}
      widthKey={widthKey}
      listPaneWidth={listWidth}
      navigationAllowed={!isSinglePane && !isWideOnSide && !isListCollapsed}
    >
      {isNavigationVisible => (
        <ListWidthSplit
          list={list(isNavigationVisible)}
          detail={<div className={isSinglePane ? styles.cover : detailLook}>{detail}</div>}
          listWidth={listWidth}
          onListWidthChange={onListWidthChange}
          isListCollapsed={isListCollapsed}
          isDetailCollapsed={isSinglePane && !isItemOpen}
        />
      )}
    </GroupNavigationSplit>
  );
}
