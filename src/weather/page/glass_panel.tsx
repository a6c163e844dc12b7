import type SvgIcon from '@mui/material/SvgIcon';
import type { ReactNode } from 'react';
import styles from './glass_panel.module.css';

interface GlassPanelProps {
  readonly className?: string | undefined;
  readonly children: ReactNode;
}

/** A pane through which the sky can be seen. */
export function GlassPanel({ className = '', children }: GlassPanelProps) {
  return <div className={`${styles.panel} ${className}`}>{children}</div>;
}

interface GlassCardProps {
  readonly icon: typeof SvgIcon;
  readonly title: string;
  readonly subtitle?: string | undefined;
  readonly className?: string | undefined;
  readonly children: ReactNode;
}

export function GlassCard({ icon: Icon, title, subtitle, className = '', children }: GlassCardProps) {
  return (
    <section className={`${styles.panel} ${styles.card} ${className}`}>
      <h2>
        <Icon />
        {title}
      </h2>
      {subtitle && <p className={styles.subtitle}>{subtitle}</p>}
      {children}
    </section>
  );
}
