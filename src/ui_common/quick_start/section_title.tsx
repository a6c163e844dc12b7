import type { ReactNode } from 'react';
import styles from './quick_start.module.css';

interface SectionTitleProps {
  readonly text: string;
  /** Whether the title is larger, as the first one of a page. */
  readonly isLarge?: boolean;
  /** Stands at the end of the line. */
  readonly trailing?: ReactNode;
}

/** Heads a block of an overview. */
export function SectionTitle({ text, isLarge = false, trailing }: SectionTitleProps) {
  return (
    <div className={`${styles.title} ${isLarge ? styles.large : ''}`}>
      <h2>{text}</h2>
      {trailing}
    </div>
  );
}
