import type { ReactNode } from 'react';
import { RowIcon, type RowTexts, TitleAndSubtitle } from './row_texts.tsx';
import styles from './rows.module.css';

interface LabeledRowProps extends RowTexts {
  /** Of the switch or radio button. */
  readonly controlId: string;
  readonly before?: ReactNode;
  readonly after?: ReactNode;
}

/** A row that belongs to one switch or radio button: a tap anywhere reaches it. */
export function LabeledRow({ controlId, before, after, ...texts }: LabeledRowProps) {
  return (
    <div className={styles.row}>
      {before}
      <RowIcon {...texts} />
      <label htmlFor={controlId} className={styles.label}>
        <TitleAndSubtitle {...texts} />
      </label>
      {after}
    </div>
  );
}
