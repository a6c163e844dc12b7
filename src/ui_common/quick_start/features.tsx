/*
 * Shows what is on offer, either as a list of tiles with a title and a text or as a single chip
 * with a label. Both only draw what they are given and answer no press.
 */
import type { ComponentType } from 'react';
import styles from './quick_start.module.css';

export interface Feature {
  /**
   * Also the key of the tile, so no two in a list may be the same.
   */
  readonly title: string;
  readonly text: string;
  readonly icon: ComponentType;
}

/** What can be done here, only to be read. */
export function FeatureTiles({ features }: { readonly features: readonly Feature[] }) {
  return (
    <ul className={styles.features}>
      {features.map(({ title, text, icon: Icon }) => (
        <li key={title}>
          <span className={styles.icon}>
            <Icon />
          </span>
          <strong>{title}</strong>
          <small>{text}</small>
        </li>
      ))}
    </ul>
  );
}

interface FeatureChipProps {
  readonly icon: ComponentType;
  readonly label: string;
}

export function FeatureChip({ icon: Icon, label }: FeatureChipProps) {
  return (
    <span className={styles.feature}>
      <Icon />
      {label}
    </span>
  );
}
