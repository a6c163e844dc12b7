import ButtonBase from '@mui/material/ButtonBase';
import type { MouseEvent, ReactNode } from 'react';
import { Hint } from '../../../ui_common/hints/hint.tsx';
import styles from './note_toolbar.module.css';

interface ToolbarButtonProps {
  readonly label: string;
  /** Without it the button is disabled. */
  readonly onClick?: ((event: MouseEvent<HTMLElement>) => void) | undefined;
  /** Whether what the button switches is on. */
  readonly active?: boolean | undefined;
  /** Whether the button opens a menu. It shows a value beside its icon. */
  readonly isMenu?: boolean | undefined;
  readonly children: ReactNode;
}

/** A button of the toolbar. The focus stays in the text. */
export function ToolbarButton({ label, onClick, active, isMenu = false, children }: ToolbarButtonProps) {
  return (
    <Hint title={onClick ? label : ''}>
      <ButtonBase
        aria-label={label}
        aria-pressed={isMenu ? undefined : active}
        aria-haspopup={isMenu ? 'menu' : undefined}
        disabled={!onClick}
        onMouseDown={event => event.preventDefault()}
        onClick={onClick}
        disableRipple
        className={`${styles.button} ${isMenu ? styles.menu : ''} ${active ? styles.active : ''}`}
      >
        <span className={styles.face}>{children}</span>
      </ButtonBase>
    </Hint>
  );
}
