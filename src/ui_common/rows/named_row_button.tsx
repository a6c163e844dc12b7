import type { ReactNode } from 'react';
import styles from './named_row_button.module.css';
import { RowButton } from './row_button.tsx';

interface NamedRowButtonProps {
  readonly name: ReactNode;
  /** Small lines below the name. */
  readonly details: readonly string[];
  readonly className?: string | undefined;
  readonly onClick: (() => unknown) | undefined;
}

/** The button of a row that shows a name, in up to two lines, and what else there is to say. */
export function NamedRowButton({ name, details, className = '', onClick }: NamedRowButtonProps) {
  return (
    <RowButton className={`${styles.button} ${className}`} onClick={onClick}>
      <span className={styles.name}>{name}</span>
      {details.map(detail => (
        <span key={detail} className={styles.detail}>
          {detail}
        </span>
      ))}
    </RowButton>
  );
}
