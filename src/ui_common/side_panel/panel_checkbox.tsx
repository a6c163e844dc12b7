import CheckRounded from '@mui/icons-material/CheckRounded';
import RemoveRounded from '@mui/icons-material/RemoveRounded';
import type { CSSProperties } from 'react';
import { type Color, contrastOn, cssColor } from '../look/color.ts';
import styles from './panel_checkbox.module.css';

export interface PanelCheckboxProps {
  /** The colour of the box; the accent colour unless told. */
  readonly color?: Color | undefined;
  /** Whether the box is ticked. Null: only some of what it stands for is on. */
  readonly value: boolean | null;
  readonly onChange: () => void;
  readonly disabled?: boolean;
  /** The id by which a `label` names the box. */
  readonly id?: string;
  /** The name of the box, where there is no such `label`. */
  readonly label?: string;
}

/** A checkbox that shows the colour of what it switches, also while that is off. */
export function PanelCheckbox({ color, value, onChange, disabled, id, label }: PanelCheckboxProps) {
  const colors =
    color === undefined ? {} : { '--color': cssColor(color), '--mark': cssColor(contrastOn(color)) };
  return (
    <span className={styles.box} style={colors as CSSProperties}>
      <input
        ref={input => {
          if (input) input.indeterminate = value === null;
        }}
        id={id}
        type="checkbox"
        aria-label={label}
        checked={value === true}
        onChange={onChange}
        disabled={disabled}
      />
      {value === null ? <RemoveRounded /> : <CheckRounded />}
    </span>
  );
}
