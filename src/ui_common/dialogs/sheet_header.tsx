import type { SvgIconComponent } from '@mui/icons-material';
import CloseRounded from '@mui/icons-material/CloseRounded';
import CircularProgress from '@mui/material/CircularProgress';
import { IconTile } from '../cards/icon_tile.tsx';
import { CvAppBarActionButton } from '../rows/cv_app_bar_action_button.tsx';
import styles from './sheet_header.module.css';

interface SheetHeaderProps {
  readonly title: string;
  readonly note?: string;
  readonly icon?: SvgIconComponent;
  /** The colour of the icon. */
  readonly color?: string;
  /** Whether more of what the sheet shows is still to come. */
  readonly isBusy?: boolean;
  /** Without this the sheet has no button that closes it. */
  readonly onClose?: (() => void) | undefined;
}

/** The head of a sheet that says more than the title, which is hidden then. */
export function SheetHeader({ title, note, icon, color, isBusy, onClose }: SheetHeaderProps) {
  return (
    <header className={styles.header}>
      {icon && <IconTile icon={icon} color={color} size={34} iconSize={18} />}
      <div className={styles.texts}>
        <h2>{title}</h2>
        {note && <p>{note}</p>}
      </div>
      {isBusy && <CircularProgress size={18} aria-label="正在生成" />}
      <CvAppBarActionButton icon={<CloseRounded />} tooltip="关闭" onClick={onClose} />
    </header>
  );
}
