/*
 * Draws the top row of a sheet: an optional icon, the title and a button that closes it.
 */
import CloseRounded from '@mui/icons-material/CloseRounded';
import type { ReactNode } from 'react';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import styles from './export_sheets.module.css';

interface SheetHeaderProps {
  readonly title: string;
  /**
   * Drawn as it is given, so it must be an element and not a component; without it nothing takes
   * its place.
   */
  readonly icon?: ReactNode;
  /** Without it the sheet cannot be closed now. */
  readonly onClose?: (() => void) | undefined;
}

export function SheetHeader({ title, icon, onClose }: SheetHeaderProps) {
  return (
    <header className={styles.header}>
      {icon}
      <h2>{title}</h2>
      <CvAppBarActionButton icon={<CloseRounded />} tooltip="关闭" onClick={onClose} />
    </header>
  );
}
