import type { ComponentProps } from 'react';
import styles from './cycle_section_card.module.css';

/** The frame of each section of the pages about periods. */
export function CycleSectionCard({ className = '', ...section }: ComponentProps<'section'>) {
  return <section {...section} className={`${styles.card} ${className}`} />;
}
