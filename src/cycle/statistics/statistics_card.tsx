/*
 * Frames the content of a card with an icon and a title, and names the section after that title.
 */
import type { SvgIconComponent } from '@mui/icons-material';
import { type ReactNode, useId } from 'react';
import { CycleSectionCard } from '../page/look/cycle_section_card.tsx';
import styles from './statistics_card.module.css';

interface StatisticsCardProps {
  readonly icon: SvgIconComponent;
  readonly title: string;
  readonly children: ReactNode;
}

export function StatisticsCard({ icon: Icon, title, children }: StatisticsCardProps) {
  // Ties the section to its heading for screen readers. Each card gets a different id, so several
  // can stand on one page.
  const id = useId();
  return (
    <CycleSectionCard aria-labelledby={id} className={styles.card}>
      <h2 id={id} className={styles.title}>
        <span className={styles.icon}>
          <Icon fontSize="inherit" />
        </span>
        {title}
      </h2>
      {children}
    </CycleSectionCard>
  );
}
