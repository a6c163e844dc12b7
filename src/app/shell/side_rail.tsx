/*
 * Draws the column of buttons that leads through the wide layout. Tab buttons take their mark and
 * their press from `usePressedTab`, so a press shows before the page changes. The others open
 * search, the assistant, tools, sync or settings, and hand over the pressed element where
 * something is to be placed by it. Apart from the avatar and the folded cards, they are all drawn
 * by `RailButton`, while the small components around it decide whether a button is there at all.
 */
import AutoAwesomeOutlined from '@mui/icons-material/AutoAwesomeOutlined';
import GridViewOutlined from '@mui/icons-material/GridViewOutlined';
import ManageSearchOutlined from '@mui/icons-material/ManageSearchOutlined';
import SearchOutlined from '@mui/icons-material/SearchOutlined';
import SettingsOutlined from '@mui/icons-material/SettingsOutlined';
import { type ComponentType, type Ref, type RefObject, useContext } from 'react';
import { assistantEntryKey } from '../../app_state/assistant_entry.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import { settingsPageKey, toolsPageKey } from '../../app_state/main_pages.ts';
import { type PageKey, pageOpenerKey } from '../../app_state/page_opener.ts';
import { SyncStatusIcon } from '../../cloud/ui/sync_status_icon.tsx';
import { useSyncButton } from '../../cloud/ui/use_sync_button.tsx';
import { AccountAvatarButton } from '../../ui_common/account/account_avatar_button.tsx';
import { FoldedCards } from '../../ui_common/feedback/corner_card.tsx';
import { Hint } from '../../ui_common/hints/hint.tsx';
import { besideOf } from '../../ui_common/menus/menu_place.ts';
import { type Icon, tabIcon, tabLabel } from '../../ui_common/pages/tab_icons.tsx';
import { ServicesContext, useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import type { HomePageState } from './home_page.ts';
import { openHomeSearch, useIsSearched } from './home_search.tsx';
import styles from './side_rail.module.css';
import { usePressedTab } from './use_pressed_tab.tsx';

/**
 * The order here is the order of the buttons above the divider.
 */
const moduleIds = ['overview', 'almanac', 'calendar', 'todo', 'note', 'record'];

interface SideRailProps {
  readonly home: HomePageState;
  /**
   * Filled with the search button's element, so that the owner of the ref can reach it.
   */
  readonly searchButton: RefObject<HTMLButtonElement | null>;
}

/** The navigation of the wide layout. Modules that have no page yet are left out. */
export function SideRail({ home, searchButton }: SideRailProps) {
  const services = useContext(ServicesContext);
  const isSearched = useIsSearched();
  // `markedId` runs ahead of `home.currentTabId` between a press and the change of page.
  const [markedId, press] = usePressedTab(home);
  // The panel's code is imported only on a press. It is a plain function that cannot read React's
  // context, so the services are passed along.
  const openTools = async (button: HTMLElement) => {
    const { showToolsPanel } = await import('../../tools/page/show_tools_panel.tsx');
    await showToolsPanel(services, button);
  };
  const openAccount = async (button: HTMLElement) => {
    const { showAccountPopover } = await import('../../account_ui/account/show_account_popover.tsx');
    showAccountPopover(services, button);
  };
  // Used for two separate lists, so the keys have to be unique only within each of them.
  const tab = (id: string) => (
    <RailButton
      key={id}
      label={tabLabel(id)}
      icon={tabIcon(id)}
      isSelected={id === markedId}
      onClick={() => press(id)}
    />
  );
  // The rail counts as busy while the marked tab is not yet the current one. The settings button
  // is left out where settings is a tab already, so that it is not offered twice.
  return (
    <nav className={styles.rail} aria-label="主导航" aria-busy={markedId !== home.currentTabId}>
      <AccountAvatarButton onOpen={openAccount} />
      {moduleIds.map(tab)}
      <FoldedCards />
      <hr className={styles.divider} />
      <RailButton
        ref={searchButton}
        // The label says what is searched: the open page, or the whole calendar.
        label={home.searchHint ?? '搜索'}
        text="搜索"
        icon={home.searchHint === null ? SearchOutlined : ManageSearchOutlined}
        isPressed={isSearched}
        onClick={button => openHomeSearch(services, home, button)}
      />
      {home.furtherRailIds.map(tab)}
      <AssistantButton />
      <PageButton pageKey={toolsPageKey} label="工具箱" icon={GridViewOutlined} onClick={openTools} />
      <SyncButton />
      {!home.tabIds.includes('settings') && (
        <PageButton pageKey={settingsPageKey} label="设置" icon={SettingsOutlined} />
      )}
    </nav>
  );
}

function AssistantButton() {
  const assistant = useService(assistantEntryKey);
  const { clock } = useService(deviceKey);
  // Follows the notifier, so the button comes and goes while the rail stays in place.
  if (!useNotifier(assistant.isOffered)) return null;
  // Waits until the hint of the button is gone.
  const open = (button: HTMLElement) =>
    clock.after(150, () => assistant.showAIPopover({ anchor: besideOf(button) }));
  return <RailButton label="Corvi助手" icon={AutoAwesomeOutlined} onClick={open} />;
}

function SyncButton() {
  const button = useSyncButton();
  if (!button) return null;
  const { status, text, open } = button;
  // In a calm state the label says what a press does. With no status, or after a failure, it is
  // the status text instead, so the hint tells what is the matter. While syncing, for instance,
  // the label is the invitation and the button looks pressed.
  const isCalm = status !== null && status !== 'failed';
  return (
    <RailButton
      label={isCalm ? '点击打开云同步' : text}
      text="云同步"
      icon={SyncRailIcon}
      isPressed={status === 'syncing'}
      onClick={button => open(besideOf(button))}
    />
  );
}

/**
 * Reads the status itself, since `RailButton` gives an icon nothing but a class name. It is
 * declared at the top level because a component made anew in each render would be mounted anew
 * each time.
 */
function SyncRailIcon() {
  return <SyncStatusIcon size={20} status={useSyncButton()?.status ?? null} />;
}

interface PageButtonProps {
  readonly pageKey: PageKey;
  readonly label: string;
  readonly icon: Icon;
  /** Called in place of opening the page. */
  readonly onClick?: (button: HTMLElement) => void;
}

/**
 * Shows nothing where the opener does not know the page. This holds for the tools button, too,
 * although its `onClick` opens a panel in place of the page.
 */
function PageButton({ pageKey, label, icon, onClick }: PageButtonProps) {
  const pages = useService(pageOpenerKey);
  if (!pages.canOpen(pageKey)) return null;
  // The default opens the page without an input.
  const open = onClick ?? (() => pages.open(pageKey));
  return <RailButton label={label} icon={icon} onClick={open} />;
}

interface RailButtonProps {
  readonly ref?: Ref<HTMLButtonElement>;
  readonly label: string;
  /** A shorter text below the icon, where the label is too long for that. */
  readonly text?: string;
  readonly icon: ComponentType<{ readonly className?: string | undefined }>;
  /** Whether the button's page is the one in sight. */
  readonly isSelected?: boolean;
  /** Whether what the button has opened is in use, such as a search. */
  readonly isPressed?: boolean;
  /**
   * Gets the button's element, which callers use as the anchor for what they open.
   */
  readonly onClick: (button: HTMLElement) => void;
}

function RailButton({
  ref,
  label,
  text = label,
  icon: Icon,
  isSelected,
  isPressed,
  onClick,
}: RailButtonProps) {
  // The label is both the hint and the accessible name, even where a shorter text is drawn. States
  // left undefined set no attribute, so a plain button is not announced as a toggle.
  return (
    <Hint title={label} placement="right">
      <button
        ref={ref}
        type="button"
        className={styles.button}
        aria-label={label}
        aria-current={isSelected ? 'page' : undefined}
        aria-pressed={isPressed}
        onClick={event => onClick(event.currentTarget)}
      >
        <Icon className={styles.icon} />
        <span className={styles.text}>{text}</span>
      </button>
    </Hint>
  );
}
