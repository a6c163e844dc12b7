import ArrowDropDownRounded from '@mui/icons-material/ArrowDropDownRounded';
import ButtonBase from '@mui/material/ButtonBase';
import type { ReactNode } from 'react';
import { Hint } from '../../ui_common/hints/hint.tsx';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import styles from './list_pane_header.module.css';

interface ListPaneHeaderProps {
  /** What the list shows. */
  readonly title: string;
  /** Where the chosen group lies, such as 工作 / 周报. */
  readonly path: string;
  /** Called by a press on the title, where the groups do not stand beside the list. */
  readonly onOpenGroups?: ((anchor: Anchor) => unknown) | undefined;
  readonly leading?: ReactNode;
  /** Rows or cards. Has a line of its own where the list is narrow. */
  readonly displaySwitch?: ReactNode;
  readonly actions: ReactNode;
  /** The search bar. It lies over the header, so that nothing below moves when it goes. */
  readonly search?: ReactNode;
}

/** The header of a list whose items are sorted into groups. */
export function ListPaneHeader({
  title,
  path,
  onOpenGroups,
  leading,
  displaySwitch,
  actions,
  search,
}: ListPaneHeaderProps) {
  return (
    <div className={styles.frame}>
      <header className={`${styles.header} ${search ? styles.covered : ''}`}>
        {leading}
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
        {actions}
      </header>
      {search && <div className={styles.search}>{search}</div>}
    </div>
  );
}
