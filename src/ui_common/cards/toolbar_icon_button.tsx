import IconButton from '@mui/material/IconButton';
import type { MouseEventHandler, ReactNode } from 'react';
import { Hint } from '../hints/hint.tsx';
import styles from './toolbar_icon_button.module.css';

interface ToolbarIconButtonProps {
  readonly children: ReactNode;
  readonly onClick: MouseEventHandler<HTMLButtonElement>;
  /** Also what a screen reader says. */
  readonly tooltip: string;
  /** For buttons that switch something on and off. */
  readonly selected?: boolean | undefined;
}

/** The square buttons of the wide toolbars. */
export function ToolbarIconButton({ children, onClick, tooltip, selected }: ToolbarIconButtonProps) {
  return (
    <Hint title={tooltip}>
      <IconButton className={styles.button} aria-pressed={selected} onClick={onClick}>
        {children}
      </IconButton>
    </Hint>
  );
}
