/*
 * Draws one choice as a single button with an icon, a title, a subtitle and a chevron. It keeps no
 * state: a click goes straight to the caller's handler.
 */
import type { SvgIconComponent } from '@mui/icons-material';
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import styles from './action_card.module.css';

interface ActionCardProps {
  readonly icon: SvgIconComponent;
  readonly title: string;
  readonly subtitle: string;
  /**
   * Only adds a style class. The card behaves the same with or without it, and is plain when this
   * is left out.
   */
  readonly isEmphasised?: boolean;
  readonly onClick: () => void;
}

/** A way to a timetable, with a word on what it takes. */
export function ActionCard({ icon: Icon, title, subtitle, isEmphasised = false, onClick }: ActionCardProps) {
  return (
    <button
      type="button"
      className={`${styles.card} ${isEmphasised ? styles.emphasised : ''}`}
      onClick={onClick}
    >
      <span className={styles.icon}>
        <Icon />
      </span>
      <span className={styles.texts}>
        <strong>{title}</strong>
        <span>{subtitle}</span>
      </span>
      <ChevronRightRounded />
    </button>
  );
}
