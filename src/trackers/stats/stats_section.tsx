/*
 * Frames a part of the statistics page as a card with a heading.
 */
import { type ReactNode, useId } from 'react';
import styles from './stats_section.module.css';

interface StatsSectionProps {
  readonly title: string;
  /** Stands at the end of the line with the title. */
  readonly trailing?: ReactNode;
  readonly children: ReactNode;
}

export function StatsSection({ title, trailing, children }: StatsSectionProps) {
  // Several of these cards can stand on one page, so each needs its own id to be named by its own
  // heading.
  const id = useId();
  return (
    <section className={styles.card} aria-labelledby={id}>
      <div className={styles.head}>
        <h2 id={id} className={styles.title}>
          {title}
        </h2>
        {trailing}
      </div>
      {children}
    </section>
  );
}
