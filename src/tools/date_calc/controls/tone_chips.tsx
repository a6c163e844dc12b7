import styles from './tone_chips.module.css';

export type ChipTone = 'blue' | 'teal' | 'amber' | 'purple';

interface ToneChipsProps {
  readonly chips: readonly (readonly [text: string, tone: ChipTone])[];
  /** Whether all chips have the same width, not each that of its text. */
  readonly inColumns?: boolean;
}

/** Short facts beside a result. */
export function ToneChips({ chips, inColumns = false }: ToneChipsProps) {
  return (
    <div className={styles.room}>
      <ul className={inColumns ? `${styles.chips} ${styles.columns}` : styles.chips}>
        {chips.map(([text, tone]) => (
          <li key={text} className={styles[tone]}>
            {text}
          </li>
        ))}
      </ul>
    </div>
  );
}
