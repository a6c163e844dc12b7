import Badge from '@mui/material/Badge';
import ButtonBase from '@mui/material/ButtonBase';
import type SvgIcon from '@mui/material/SvgIcon';
import type { ReactNode } from 'react';
import { Hint } from '../../ui_common/hints/hint.tsx';
import styles from './header_action_button.module.css';

interface HeaderActionButtonProps {
  readonly icon: typeof SvgIcon;
  readonly label: string;
  readonly hint: string;
  readonly count?: number;
  readonly onClick: () => void;
}

/** A button in the header of the calendar. Where that is narrow, only its icon is seen. */
export function HeaderActionButton({ icon: Icon, label, hint, count = 0, onClick }: HeaderActionButtonProps) {
  return (
    <Hint title={hint} describeChild>
      <ButtonBase className={styles.button} aria-label={label} onClick={onClick}>
        <CountBadge count={count}>
          <Icon />
        </CountBadge>
        <span className={styles.label}>{label}</span>
      </ButtonBase>
    </Hint>
  );
}

/** A number beside an icon. From 100 on it says 99+. */
export function CountBadge({ count, children }: { readonly count: number; readonly children: ReactNode }) {
  return (
    <Badge badgeContent={count} color="primary" classes={{ badge: styles.count ?? '' }}>
      {children}
    </Badge>
  );
}
