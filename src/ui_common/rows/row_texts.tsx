import CircularProgress from '@mui/material/CircularProgress';
import type { ReactNode } from 'react';
import styles from './rows.module.css';

/** What all rows begin with. */
export interface RowTexts {
  readonly title: ReactNode;
  readonly subtitle?: ReactNode;
  /** Stands before the texts, in a tinted tile. */
  readonly icon?: ReactNode;
  /** The colour of the icon and its tile, in place of the accent colour. */
  readonly iconColor?: string | undefined;
  /** An icon for forms: small and without a tile. */
  readonly fieldIcon?: ReactNode;
}

export function RowIcon({ icon, iconColor, fieldIcon }: Omit<RowTexts, 'title' | 'subtitle'>) {
  if (fieldIcon) return <span className={styles.fieldIcon}>{fieldIcon}</span>;
  if (!icon) return null;
  return (
    <span className={styles.icon} style={{ color: iconColor }}>
      {icon}
    </span>
  );
}

export function TitleAndSubtitle({ title, subtitle }: Pick<RowTexts, 'title' | 'subtitle'>) {
  return (
    <span className={styles.texts}>
      <span className={styles.title}>{title}</span>
      {subtitle && <span className={styles.subtitle}>{subtitle}</span>}
    </span>
  );
}

export function RowProgress() {
  return <CircularProgress size={18} aria-label="处理中" className={styles.progress} />;
}
