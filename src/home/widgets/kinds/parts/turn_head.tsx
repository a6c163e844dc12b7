import { useContext } from 'react';
import { OpenContext } from './press.tsx';
import styles from './turn_head.module.css';

interface TurnHeadProps {
  /** Name of the month, day or week that is shown. */
  readonly text: string;
  /** What the arrows turn by: 个月, 一天, 一周. */
  readonly unit: string;
  readonly onTurn: (step: 1 | -1) => void;
  readonly onToday: () => void;
  readonly className?: string | undefined;
}

/**
 * The name of what is shown, between two arrows that lead to what comes before and after it. A press on the name leads
 * back to today.
 */
export function TurnHead({ text, unit, onTurn, onToday, className = '' }: TurnHeadProps) {
  const isPreview = useContext(OpenContext) === null;
  const names = `${styles.head} ${className}`;
  if (isPreview) {
    return (
      <span className={names}>
        <span className={styles.arrow}>‹</span>
        {text}
        <span className={styles.arrow}>›</span>
      </span>
    );
  }
  return (
    <span className={names}>
      <button type="button" className={styles.arrow} aria-label={`上${unit}`} onClick={() => onTurn(-1)}>
        ‹
      </button>
      <button type="button" aria-description="回到今天" aria-live="polite" onClick={onToday}>
        {text}
      </button>
      <button type="button" className={styles.arrow} aria-label={`下${unit}`} onClick={() => onTurn(1)}>
        ›
      </button>
    </span>
  );
}
