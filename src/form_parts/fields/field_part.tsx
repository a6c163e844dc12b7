import type { ReactNode } from 'react';
import styles from './field_part.module.css';
import { RowLabel } from './row_label.tsx';

interface FieldPartProps {
  readonly icon?: ReactNode;
  readonly label: string;
  readonly children: ReactNode;
}

/** The place for controls that need the whole width: they stand below their name. */
export function FieldPart({ icon, label, children }: FieldPartProps) {
  return (
    <div className={styles.part}>
      <h3>
        <RowLabel icon={icon}>{label}</RowLabel>
      </h3>
      {children}
    </div>
  );
}
