import type { ReactNode } from 'react';
import styles from './card_placeholder_tile.module.css';

interface CardPlaceholderTileProps {
  readonly icon: ReactNode;
  readonly title: string;
  readonly subtitle?: string | undefined;
}

/** Fills a card that has nothing to show yet. A low card leaves out the icon first, then the subtitle. */
export function CardPlaceholderTile({ icon, title, subtitle }: CardPlaceholderTileProps) {
  return (
    <div className={styles.tile}>
      <div className={styles.content}>
        <span className={styles.icon}>{icon}</span>
        <span className={styles.title}>{title}</span>
        {subtitle && <span className={styles.subtitle}>{subtitle}</span>}
      </div>
    </div>
  );
}
