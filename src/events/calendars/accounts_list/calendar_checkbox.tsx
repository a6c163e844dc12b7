import CheckRounded from '@mui/icons-material/CheckRounded';
import type { CSSProperties } from 'react';
import { type Color, contrastOn, cssColor } from '../../../ui_common/look/color.ts';
import styles from './calendar_checkbox.module.css';

interface CalendarCheckboxProps {
  readonly id: string;
  readonly color: Color;
  readonly value: boolean;
  readonly onChange: () => void;
}

/** Shows the colour of a calendar, also while it is switched off. Its name is in the label for `id`. */
export function CalendarCheckbox({ id, color, value, onChange }: CalendarCheckboxProps) {
  const colors = { '--color': cssColor(color), '--mark': cssColor(contrastOn(color)) };
  return (
    <span className={styles.box} style={colors as CSSProperties}>
      <input id={id} type="checkbox" checked={value} onChange={onChange} />
      <CheckRounded />
    </span>
  );
}
