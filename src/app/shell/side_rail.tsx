import AutoAwesomeOutlined from '@mui/icons-material/AutoAwesomeOutlined';
import GridViewOutlined from '@mui/icons-material/GridViewOutlined';
import SearchOutlined from '@mui/icons-material/SearchOutlined';
import SettingsOutlined from '@mui/icons-material/SettingsOutlined';
import { useContext, useEffect } from 'react';
import {
  assistantPageKey,
  searchPageKey,
  settingsPageKey,
  toolsPageKey,
} from '../../app_state/main_pages.ts';
import { type PageKey, type PageOpener, pageOpenerKey } from '../../app_state/page_opener.ts';
import { Hint } from '../../ui_common/hints/hint.tsx';
import { ServicesContext, useService } from '../../ui_common/state/services_context.tsx';
import type { HomePageState } from './home_page.ts';
import styles from './side_rail.module.css';
import { type Icon, railIcon, tabLabel } from './tab_icons.tsx';

const modules = [
  { id: 'overview', label: '我的主页' },
  { id: 'almanac', label: '月历' },
  { id: 'calendar', label: '日历' },
  { id: 'todo', label: '待办' },
  { id: 'note', label: '便签' },
  { id: 'record', label: '追踪' },
];

/** The navigation of the wide layout. What has no page yet is not offered. */
export function SideRail({ home }: { readonly home: HomePageState }) {
  const services = useContext(ServicesContext);
  useSearchKeys(services.get(pageOpenerKey));
  const openTools = async (button: HTMLElement) => {
    const { showToolsPanel } = await import('../../tools/page/show_tools_panel.tsx');
    await showToolsPanel(services, button);
  };
  const tab = (id: string, label: string) => (
    <RailButton
      key={id}
      label={label}
      icon={railIcon(id)}
      isSelected={home.currentTabId === id}
      onClick={() => home.selectTab(id)}
    />
  );
  return (
    <nav className={styles.rail} aria-label="主导航">
      {modules.map(({ id, label }) => tab(id, label))}
      <hr className={styles.divider} />
      <PageButton pageKey={searchPageKey} label="搜索" icon={SearchOutlined} />
      {home.furtherRailIds.map(id => tab(id, tabLabel(id)))}
      <PageButton pageKey={assistantPageKey} label="Corvi助手" icon={AutoAwesomeOutlined} />
      <PageButton pageKey={toolsPageKey} label="工具箱" icon={GridViewOutlined} onClick={openTools} />
      <PageButton pageKey={settingsPageKey} label="设置" icon={SettingsOutlined} />
    </nav>
  );
}

/** Ctrl+F or Cmd+F searches the calendar; until it can, they stay the browser's. */
function useSearchKeys(pages: PageOpener) {
  useEffect(() => {
    const keydown = (event: KeyboardEvent) => {
      if (
        !(event.ctrlKey || event.metaKey) ||
        event.key.toLowerCase() !== 'f' ||
        !pages.canOpen(searchPageKey)
      )
        return;
      event.preventDefault();
      pages.open(searchPageKey);
    };
    window.addEventListener('keydown', keydown);
    return () => window.removeEventListener('keydown', keydown);
  }, [pages]);
}

interface PageButtonProps {
  readonly pageKey: PageKey;
  readonly label: string;
  readonly icon: Icon;
  /** In place of opening the page. */
  readonly onClick?: (button: HTMLElement) => void;
}

function PageButton({ pageKey, label, icon, onClick }: PageButtonProps) {
  const pages = useService(pageOpenerKey);
  if (!pages.canOpen(pageKey)) return null;
  const open = onClick ?? (() => pages.open(pageKey));
  return <RailButton label={label} icon={icon} isSelected={false} onClick={open} />;
}

interface RailButtonProps {
  readonly label: string;
  readonly icon: Icon;
  readonly isSelected: boolean;
  readonly onClick: (button: HTMLElement) => void;
}

function RailButton({ label, icon: Icon, isSelected, onClick }: RailButtonProps) {
  return (
    <Hint title={label} placement="right">
      <button
        type="button"
        className={styles.button}
        aria-label={label}
        aria-current={isSelected ? 'page' : undefined}
        onClick={event => onClick(event.currentTarget)}
      >
        <Icon className={styles.icon} />
      </button>
    </Hint>
  );
}
