/*
 * Draws a section's heading as one second-level title, with its icon in front of the text.
 */
import type { ReactNode } from 'react';
import styles from './section_header.module.css';

interface SectionHeaderProps {
  readonly icon: ReactNode;
  readonly title: string;
}

export function SectionHeader({ icon, title }: SectionHeaderProps) {
  return (
    <h2 className={styles.header}>
      {icon}
      {title}
    </h2>
  );
}
