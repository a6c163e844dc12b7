import MoreHorizRounded from '@mui/icons-material/MoreHorizRounded';
import type { Anchor } from '../menus/menu_place.ts';
import { CvAppBarActionButton } from '../rows/cv_app_bar_action_button.tsx';
import styles from './panel_more_button.module.css';

interface PanelMoreButtonProps {
  /** The name of what the menu is about. */
  readonly label: string;
  /** Whether a ring says that something is being done with it. The menu can still be opened. */
  readonly isBusy?: boolean | undefined;
  readonly className?: string | undefined;
  /** Opens the menu. Without this there is only the ring. */
  readonly onOpen?: ((button: Anchor) => void) | undefined;
}

/** The button that opens the menu of a row or section. */
export function PanelMoreButton({ label, isBusy = false, className = '', onOpen }: PanelMoreButtonProps) {
  return (
    <CvAppBarActionButton
      icon={isBusy ? <span className={styles.ring} /> : <MoreHorizRounded />}
      tooltip={`管理${label}`}
      density="dense"
      iconSize={18}
      className={`${styles.button} ${className}`}
      aria-haspopup="menu"
      aria-busy={isBusy}
      onClick={onOpen && (event => onOpen(event.currentTarget))}
    />
  );
}
