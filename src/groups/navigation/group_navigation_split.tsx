/*
 * Lays the group navigation to the left of the page's content and decides on each render whether
 * it fits. The measured width of the frame and the width of the list give the most the navigation
 * may take; the width the user has set is compared with that. The content is a function of the
 * outcome, so it can offer another way to the groups while the navigation is hidden.
 */
import type { ReactNode } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { useCompactScreen, useHingeSplit } from '../../ui_common/look/use_screen.tsx';
import { KeptPanel } from '../../ui_common/split/kept_panel.tsx';
import { useBox } from '../../ui_common/split/use_box.tsx';
import { WidthSplitter } from '../../ui_common/split/width_splitter.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import type { GroupNavigation } from './group_navigation.ts';
import { GroupNavigationPanel } from './group_navigation_panel.tsx';
import styles from './group_navigation_split.module.css';
import {
  defaultNavigationWidth,
  leastNavigationWidth,
  mostNavigationWidthIn,
  NavigationWidthState,
} from './navigation_width.ts';

interface GroupNavigationSplitProps {
  readonly navigation: GroupNavigation;
  /** The preference that keeps the width of the navigation. */
  readonly widthKey: string;
  /**
   * Counts in the reckoning of room, so a list that grows can drive the navigation out.
   */
  readonly listPaneWidth: number;
  /** Whether the navigation may show where there is room for it. */
  readonly navigationAllowed: boolean;
  readonly children: (isNavigationVisible: boolean) => ReactNode;
}

/** Shows the navigation beside the page's content, where both have room. */
export function GroupNavigationSplit(props: GroupNavigationSplitProps) {
  const { navigation, widthKey, listPaneWidth: listWidth, navigationAllowed, children } = props;
  const { preferences } = useService(deviceKey);
  // The splitter calls resize for each change of width, but keep only when onResizing reports
  // false, so the preference is written once resizing ends.
  const panel = useViewState(NavigationWidthState, { preferences, widthKey });
  const { width } = panel;
  const [{ width: availableWidth }, measure] = useBox();
  // With 1000 available and a list of 300 on a screen that is not compact, this is 1000 - max(300
  // + 460, 300 + 400) = 240.
  const maxWidth = mostNavigationWidthIn({ availableWidth, listWidth, isCompact: useCompactScreen() });
  const hinge = useHingeSplit();
  // The width is not squeezed to fit: one of 300 hides the navigation while maxWidth is 240, and
  // comes back unchanged when there is room for it.
  const isVisible = navigationAllowed && !hinge && width <= maxWidth;

  return (
    <div ref={measure} className={styles.split}>
      <KeptPanel visible={isVisible}>
        <div className={styles.navigation} style={{ width }}>
          <GroupNavigationPanel navigation={navigation} />
        </div>
      </KeptPanel>
      {isVisible && (
        <WidthSplitter
          label="调整分组导航宽度"
          width={width}
          minWidth={leastNavigationWidth}
          maxWidth={maxWidth}
          defaultWidth={defaultNavigationWidth}
          onWidthChange={changed => panel.resize(changed)}
          onResizing={isResizing => isResizing || panel.keep()}
        />
      )}
      <div className={styles.content}>{children(isVisible)}</div>
    </div>
  );
}
