/*
 * Draws the tabs of HomePageState as a floating bar or a rail, with the assistant's button ahead
 * of them when it is offered and wanted. A press goes through usePressedTab, which also says which
 * item is marked, while the open tab itself comes from the state. Two shared factors fade the bar
 * as pages move; the rail ignores them.
 */
import AutoAwesomeRounded from '@mui/icons-material/AutoAwesomeRounded';
import { useRef } from 'react';
import { assistantEntryKey } from '../../app_state/assistant_entry.ts';
import { settingsPageKey } from '../../app_state/main_pages.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { tabBarFactorsKey } from '../../app_state/tab_bar_factors.ts';
import { overPage } from '../../ui_common/drag/under_pointer.tsx';
import { tabIcon, tabLabel } from '../../ui_common/pages/tab_icons.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import type { HomePageState } from './home_page.ts';
import styles from './home_tab_bar.module.css';
import { useHeldSpeech } from './use_held_speech.tsx';
import { usePressedTab } from './use_pressed_tab.tsx';

interface HomeTabBarProps {
  readonly home: HomePageState;
  /** Whether the bar stands beside the page, as on a phone that lies on its side. */
  readonly isRail: boolean;
  /**
   * While true, the whole navigation is inert: still drawn, but without presses or focus.
   */
  readonly isCovered: boolean;
}

/** The phone's navigation: a bar that floats over the page. */
export function HomeTabBar({ home, isRail, isCovered }: HomeTabBarProps) {
  // Computed for the rail too, which does not use it, since a hook must not depend on isRail.
  const opacity = useOpacity(home.currentTabId);
  // The mark follows markedId, which can differ from the open tab. For that time the navigation is
  // reported as busy.
  const [markedId, press] = usePressedTab(home);
  // Serves the rail's settings item, which opens a page over the tabs and is therefore never
  // marked. It is left out when 'settings' is already among the tabs, so that it does not stand
  // there twice.
  const pages = useService(pageOpenerKey);
  // Below an opacity of 0.1 the bar can hardly be seen, so presses go through to the page: at 0.05
  // they do, at 0.1 the bar takes them.
  return (
    <nav
      className={isRail ? styles.rail : styles.bar}
      aria-label="主导航"
      aria-busy={markedId !== home.currentTabId}
      data-tip="tabs"
      inert={isCovered}
      {...{ [overPage]: '' }}
      style={isRail ? {} : { opacity, pointerEvents: opacity < 0.1 ? 'none' : 'auto' }}
    >
      <AssistantItem />
      {home.tabIds.map(id => (
        <HomeTabItem key={id} id={id} isSelected={id === markedId} onClick={() => press(id)} />
      ))}
      {isRail && !home.tabIds.includes('settings') && (
        <HomeTabItem id="settings" isSelected={false} onClick={() => pages.open(settingsPageKey)} />
      )}
    </nav>
  );
}

function AssistantItem() {
  const assistant = useService(assistantEntryKey);
  const settings = useService(appSettingsKey);
  const isWanted = useNotifier(settings.settingsChanges, () => settings.showMobileAiButton);
  // Both the service and the user's setting must agree. The hook stands first, so that it runs
  // whatever the setting is.
  const isOffered = useNotifier(assistant.isOffered) && isWanted;
  return isOffered && <AssistantButton />;
}

/**
 * A component of its own, so that the ref and the held speech live exactly as long as the button
 * is drawn.
 */
function AssistantButton() {
  const assistant = useService(assistantEntryKey);
  const button = useRef<HTMLButtonElement>(null);
  useHeldSpeech(button);
  return (
    <button
      ref={button}
      type="button"
      className={`${styles.item} ${styles.assistant}`}
      aria-label="Corvi助手"
      data-tip="assistant"
      onClick={() => assistant.showAIPopover()}
    >
      <span>
        <AutoAwesomeRounded />
      </span>
    </button>
  );
}

interface HomeTabItemProps {
  readonly id: string;
  readonly isSelected: boolean;
  readonly onClick: () => void;
}

function HomeTabItem({ id, isSelected, onClick }: HomeTabItemProps) {
  // The capital letter matters: JSX would take a lower-case name for an HTML tag.
  const Icon = tabIcon(id);
  return (
    <button
      type="button"
      className={styles.item}
      data-tip="tab"
      aria-current={isSelected ? 'page' : undefined}
      onClick={onClick}
    >
      <Icon className={styles.icon} />
      <span className={styles.label}>{tabLabel(id)}</span>
    </button>
  );
}

function useOpacity(currentTabId: string): number {
  const { tabBarScrollFactor, tabBarAlmanacFactor } = useService(tabBarFactorsKey);
  const scrollFactor = useNotifier(tabBarScrollFactor);
  const almanacFactor = useNotifier(tabBarAlmanacFactor);
  // On the almanac both factors count: 0.5 from the month and 1 from scrolling give 0.5, where
  // another tab would have 1. A scroll factor of 0 hides the bar on either.
  const factor = currentTabId === 'almanac' ? almanacFactor * scrollFactor : scrollFactor;
  // Keeps the result a valid opacity if a factor overshoots: 1.2 becomes 1, and -0.1 becomes 0.
  return Math.min(Math.max(factor, 0), 1);
}
