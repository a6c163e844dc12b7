import type { CSSProperties, ReactNode } from 'react';
import styles from './chips.module.css';

interface PillChipProps {
  readonly label: string;
  readonly selected: boolean;
  readonly onClick: () => void;
  readonly icon?: ReactNode;
  /** A colour in place of the accent colour. */
  readonly color?: string | undefined;
  /** Whether the chip is lower and without a border, for the inside of a list. */
  readonly compact?: boolean;
}

/** A chip that switches a filter on and off. */
export function PillChip({ label, selected, onClick, icon, color, compact = false }: PillChipProps) {
  return (
    <button
      type="button"
      className={`${styles.chip} ${styles.pill} ${compact ? styles.compact : ''}`}
      style={chipColor(color)}
      aria-pressed={selected}
      onClick={onClick}
    >
      {icon}
      <ChipLabel>{label}</ChipLabel>
    </button>
  );
}

export function ChipLabel({ children }: { readonly children: string }) {
  return (
    <span className={styles.label} data-text={children}>
      {children}
    </span>
  );
}

export function chipColor(color: string | undefined): CSSProperties {
  return color ? ({ '--chip-color': color } as CSSProperties) : {};
}
