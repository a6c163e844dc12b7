import CheckRounded from '@mui/icons-material/CheckRounded';
import RemoveRounded from '@mui/icons-material/RemoveRounded';
import type { CSSProperties } from 'react';
import { type Color, contrastOn, cssColor } from '../look/color.ts';
import styles from './panel_checkbox.module.css';

export interface PanelCheckboxProps {
  /** The accent colour unless told. */
  readonly color?: Color | undefined;
  /** Null: some of them. */
  readonly value: boolean | null;
  readonly onChange: () => void;
  readonly disabled?: boolean;
  /** For the `label` that names it. */
  readonly id?: string;
  /** Where there is none. */
  readonly label?: string;
}

/** Shows the colour of what it switches, also while that is off. */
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
