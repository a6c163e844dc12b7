import IconButton, { type IconButtonProps } from '@mui/material/IconButton';
import type { ReactNode } from 'react';
import { Hint } from '../hints/hint.tsx';
import styles from './cv_app_bar_action_button.module.css';

type CvAppBarActionDensity = 'standard' | 'compact' | 'dense';

interface CvAppBarActionButtonProps extends Omit<IconButtonProps, 'size' | 'children' | 'title'> {
  readonly icon: ReactNode;
  /** The hint. A screen reader says it as well, unless `aria-label` says more. */
  readonly tooltip: string;
  /** The keys that do the same as the button. */
  readonly keys?: string | undefined;
  /** Called by a press. Without this the button is disabled. */
  readonly onClick?: IconButtonProps['onClick'];
  /** How closely the buttons of a bar stand: 40, 36 or 32 wide. */
  readonly density?: CvAppBarActionDensity;
  /** Width and height, where the density does not fit. */
  readonly size?: number;
  readonly iconSize?: number;
}

/** The icon buttons of headers and toolbars. */
export function CvAppBarActionButton({
  icon,
  tooltip,
  keys,
  onClick,
  density = 'standard',
  size,
  iconSize,
  className = '',
  style,
  ...props
}: CvAppBarActionButtonProps) {
  return (
    // A disabled button gets no pointer events that could end the hint.
    <Hint title={onClick ? tooltip + (keys ? `（${keys}）` : '') : ''}>
      <IconButton
        aria-label={tooltip}
        aria-keyshortcuts={keys}
        {...props}
        disabled={!onClick}
        onClick={onClick}
        className={`${styles.button} ${styles[density]} ${className}`}
        style={{ width: size, height: size, fontSize: iconSize, ...style }}
      >
        {icon}
      </IconButton>
    </Hint>
  );
}
