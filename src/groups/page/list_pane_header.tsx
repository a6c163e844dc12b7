import ArrowBackRounded from '@mui/icons-material/ArrowBackRounded';
import ArrowDropDownRounded from '@mui/icons-material/ArrowDropDownRounded';
import SearchRounded from '@mui/icons-material/SearchRounded';
import ButtonBase from '@mui/material/ButtonBase';
import type { ReactNode } from 'react';
import { SyncStatusButton } from '../../cloud/ui/sync_status_button.tsx';
import { Hint } from '../../ui_common/hints/hint.tsx';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { SideBarToggleButton } from '../../ui_common/rows/side_bar_toggle_button.tsx';
import styles from './list_pane_header.module.css';

interface ListPaneHeaderProps {
  /** What the list shows. */
  readonly title: string;
  /** Where the chosen group lies, such as 工作 / 周报. */
  readonly path: string;
  /** Called by a press on the title, where the groups do not stand beside the list. */
  readonly onOpenGroups?: ((anchor: Anchor) => unknown) | undefined;
  /** Opens the groups from a button at the start, where the list is alone on the page. */
  readonly onOpenDrawer?: (() => void) | undefined;
  /** Leads from what is open back to the overview. */
  readonly onBack?: (() => void) | undefined;
  /** Rows or cards. Has a line of its own where the list is narrow. */
  readonly displaySwitch?: ReactNode;
  readonly onSearch: () => void;
  /** What else can be done, after 搜索. */
  readonly actions: ReactNode;
  /** The search bar. It lies over the header, so that nothing below moves when it goes. */
  readonly search?: ReactNode;
}

/** The header of a list whose items are sorted into groups. */
export function ListPaneHeader({
  title,
  path,
  onOpenGroups,
  onOpenDrawer,
  onBack,
  displaySwitch,
  onSearch,
  actions,
  search,
}: ListPaneHeaderProps) {
  return (
    <div className={styles.frame}>
      <header className={`${styles.header} ${search ? styles.covered : ''}`}>
        {onOpenDrawer && <SideBarToggleButton menuMode collapsed onClick={onOpenDrawer} />}
        {onBack && (
          <CvAppBarActionButton
            icon={<ArrowBackRounded />}
            tooltip="返回概览"
            size={36}
            iconSize={18}
            onClick={onBack}
          />
        )}
        <h1 className={styles.scope}>
          {onOpenGroups ? (
            <Hint title={`切换分组：${path}`}>
              <ButtonBase
                className={styles.groups}
                aria-haspopup="menu"
                onClick={event => onOpenGroups(event.currentTarget)}
              >
                <span className={styles.title}>{title}</span>
                <ArrowDropDownRounded />
              </ButtonBase>
            </Hint>
          ) : (
            <Hint title={path} describeChild>
              <span className={styles.title}>{title}</span>
            </Hint>
          )}
        </h1>
        {displaySwitch && <div className={styles.switch}>{displaySwitch}</div>}
        <SyncStatusButton />
        <CvAppBarActionButton icon={<SearchRounded />} tooltip="搜索" density="compact" onClick={onSearch} />
        {actions}
      </header>
      {search && <div className={styles.search}>{search}</div>}
    </div>
  );
}
