/*
 * Draws counts with their labels as a description list, each card tinted by `tintOf`, which sets
 * nothing for a stat without a colour.
 */
import type { ComponentType } from 'react';
import styles from './quick_start.module.css';
import { tintOf } from './tint.ts';

export interface Stat {
  /**
   * Also the key of the card, so it must differ from the others.
   */
  readonly label: string;
  readonly count: number;
  readonly icon: ComponentType;
  /** The accent colour unless told. */
  readonly color?: number;
}

/** A few numbers side by side. */
export function StatCards({ stats }: { readonly stats: readonly Stat[] }) {
  return (
    <dl className={styles.stats}>
      {stats.map(({ label, count, icon: Icon, color }) => (
        <div key={label} className={styles.stat} style={tintOf(color)}>
          <Icon />
          <dd>{count}</dd>
          <dt>{label}</dt>
        </div>
      ))}
    </dl>
  );
}
