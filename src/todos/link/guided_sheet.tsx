import type { ReactNode } from 'react';
import { RadioRow } from '../../ui_common/rows/radio_row.tsx';
import styles from './guided_sheet.module.css';

interface IconBadgeProps {
  readonly icon: ReactNode;
  readonly size: number;
}

function IconBadge({ icon, size }: IconBadgeProps) {
  return (
    <span className={styles.badge} style={{ width: size, height: size, fontSize: size / 2 }}>
      {icon}
    </span>
  );
}

interface GuidedSheetProps {
  readonly title: string;
  readonly icon: ReactNode;
  readonly subtitle?: ReactNode;
  /** The buttons, which stay in sight. */
  readonly actions: ReactNode;
  readonly children: ReactNode;
}

/** The content of a sheet that says what it is about. It is opened without a title of its own. */
export function GuidedSheet({ title, icon, subtitle, actions, children }: GuidedSheetProps) {
  return (
    <>
      <header className={styles.header}>
        <IconBadge icon={icon} size={36} />
        <div>
          <h2>{title}</h2>
          {subtitle && <p>{subtitle}</p>}
        </div>
      </header>
      {children}
      <footer className={styles.actions}>{actions}</footer>
    </>
  );
}

interface ChoiceTileProps {
  readonly icon: ReactNode;
  /** A CSS colour, in place of the accent colour. */
  readonly iconColor?: string | undefined;
  readonly title: string;
  readonly subtitle: string;
  readonly selected: boolean;
  /** Without it the tile cannot be chosen. */
  readonly onChange: (() => void) | undefined;
}

/** One of several options, in a `RadioGroup` of Material UI. */
export function ChoiceTile({ selected, ...row }: ChoiceTileProps) {
  return (
    <div className={`${styles.choice} ${selected ? styles.chosen : ''}`}>
      <RadioRow {...row} selected={selected} markPosition="trailing" />
    </div>
  );
}

interface NoticeCardProps {
  readonly icon: ReactNode;
  readonly title: string;
  readonly text: string;
  readonly highlighted?: boolean;
}

export function NoticeCard({ icon, title, text, highlighted = false }: NoticeCardProps) {
  return (
    <section className={`${styles.notice} ${highlighted ? styles.highlighted : ''}`}>
      <IconBadge icon={icon} size={32} />
      <div>
        <h3>{title}</h3>
        <p>{text}</p>
      </div>
    </section>
  );
}
