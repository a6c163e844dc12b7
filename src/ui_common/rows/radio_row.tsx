import Radio from '@mui/material/Radio';
import { type ReactNode, useId } from 'react';
import { LabeledRow } from './labeled_row.tsx';
import type { RowTexts } from './row_texts.tsx';

interface RadioRowProps extends RowTexts {
  readonly selected: boolean;
  /** Without it the row cannot be chosen. */
  readonly onSelect?: (() => void) | undefined;
  readonly markPosition?: 'leading' | 'trailing';
  /** What belongs to this choice, such as the number that it asks for. */
  readonly trailing?: ReactNode;
}

/** One choice of several. They stand in a `RadioGroup` of Material UI, which joins them and names the question. */
export function RadioRow({
  selected,
  onSelect,
  markPosition = 'leading',
  trailing,
  ...texts
}: RadioRowProps) {
  const id = useId();
  const mark = (
    <Radio id={id} size="small" edge={markPosition === 'leading' ? 'start' : 'end'} checked={selected} disabled={!onSelect} onChange={onSelect} />
  );
  return (
    <LabeledRow
      {...texts}
      controlId={id}
      before={markPosition === 'leading' && mark}
      after={
        <>
          {trailing}
          {markPosition === 'trailing' && mark}
        </>
      }
    />
  );
}
