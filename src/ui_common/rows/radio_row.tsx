import Radio from '@mui/material/Radio';
import type { ReactNode } from 'react';
import { LabeledRow } from './labeled_row.tsx';
import type { RowTexts } from './row_texts.tsx';
import styles from './rows.module.css';

interface RadioRowProps extends RowTexts {
  readonly selected: boolean;
  /** Called when the row is chosen. Without this it cannot be. */
  readonly onChange?: (() => void) | undefined;
  readonly markPosition?: 'leading' | 'trailing';
  /** What belongs to this choice, such as the number that it asks for. */
  readonly trailing?: ReactNode;
}

/** One choice of several, which stand in a `RadioGroup` of Material UI. That joins them and names the question. */
export function RadioRow({ selected, onChange, markPosition = 'leading', ...row }: RadioRowProps) {
  return (
    <LabeledRow
      {...row}
      disabled={!onChange}
      controlFirst={markPosition === 'leading'}
      control={({ id, ...labels }) => (
        <Radio
          id={id}
          size="small"
          className={styles.mark}
          checked={selected}
          disabled={!onChange}
          onChange={onChange}
          slotProps={{ input: labels }}
        />
      )}
    />
  );
}
