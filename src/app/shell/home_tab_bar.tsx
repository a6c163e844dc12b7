import { useSyncExternalStore } from 'react';
import { tabBarFactorsKey } from '../../app_state/tab_bar_factors.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import type { HomePageState } from './home_page.ts';
import styles from './home_tab_bar.module.css';
import { tabIcon, tabLabel } from './tab_icons.tsx';

interface HomeTabBarProps {
  readonly home: HomePageState;
  /** Stands beside the page, where a phone lies on its side. */
  readonly isRail: boolean;
}

/** The phone's navigation: a bar that floats over the page. */
export function HomeTabBar({ home, isRail }: HomeTabBarProps) {
  const opacity = useOpacity(home.currentTabId);
  return (
    <nav
      className={isRail ? styles.rail : styles.bar}
      aria-label="主导航"
      style={isRail ? {} : { opacity, pointerEvents: opacity < 0.1 ? 'none' : 'auto' }}
    >
      {home.tabIds.map(id => (
        <HomeTabItem
          key={id}
          id={id}
          isSelected={id === home.currentTabId}
          onSelect={() => home.selectTab(id)}
        />
      ))}
    </nav>
  );
}

interface HomeTabItemProps {
  readonly id: string;
  readonly isSelected: boolean;
  readonly onSelect: () => void;
}

function HomeTabItem({ id, isSelected, onSelect }: HomeTabItemProps) {
  const Icon = tabIcon(id);
  return (
    <button
      type="button"
      className={styles.item}
      aria-current={isSelected ? 'page' : undefined}
      onClick={onSelect}
    >
      <Icon className={styles.icon} />
      <span className={styles.label}>{tabLabel(id)}</span>
    </button>
  );
}

function useOpacity(currentTabId: string): number {
  const { tabBarScrollFactor, tabBarAlmanacFactor } = useService(tabBarFactorsKey);
  return useSyncExternalStore(
    changed => {
      const endScroll = tabBarScrollFactor.listen(changed);
      const endAlmanac = tabBarAlmanacFactor.listen(changed);
      return () => {
        endScroll();
        endAlmanac();
      };
    },
    () => {
      const own = currentTabId === 'almanac' ? tabBarAlmanacFactor.value : 1;
      return Math.min(Math.max(own * tabBarScrollFactor.value, 0), 1);
    },
  );
}
