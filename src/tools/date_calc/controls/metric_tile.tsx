/*
 * Shows one figure with its caption as a description list, so that label and value stay tied
 * together for screen readers.
 */
import type { ReactNode } from 'react';
import styles from './metric_tile.module.css';

interface MetricTileProps {
  readonly label: string;
  readonly value: string | number;
  /**
   * If it is missing or empty, the space after the value is left out, too.
   */
  readonly unit?: string;
  readonly icon?: ReactNode;
  readonly emphasised?: boolean;
}

export function MetricTile({ label, value, unit, icon, emphasised = false }: MetricTileProps) {
  return (
    <dl className={emphasised ? `${styles.tile} ${styles.emphasised}` : styles.tile}>
      <dt>
        {icon}
        {label}
      </dt>
      <dd>
        <b>{value}</b>
        {unit && ` ${unit}`}
      </dd>
    </dl>
  );
}
