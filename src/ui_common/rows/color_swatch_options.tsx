/*
 * Draws a group of radio buttons, each with a swatch and a name. The caller holds the choice: a
 * press only reports the key, and the mark moves once `value` comes back changed.
 */
import CheckRounded from '@mui/icons-material/CheckRounded';
import { useId } from 'react';
import { type Color, contrastOn, cssColor } from '../look/color.ts';
import styles from './color_swatch_options.module.css';

interface ColorSwatchOptionsProps {
  /** What is chosen here, for screen readers. */
  readonly label: string;
  readonly options: readonly { readonly key: string; readonly label: string; readonly color: Color }[];
  /**
   * The key of the chosen option. If it matches none, nothing is checked.
   */
  readonly value: string;
  readonly onChange: (key: string) => void;
}

/** A choice between named colours, such as those of a theme. */
export function ColorSwatchOptions({ label, options, value, onChange }: ColorSwatchOptionsProps) {
  // Radio buttons with one name exclude each other, so each group needs its own, even where two
  // stand on one page.
  const name = useId();
  return (
    <div role="radiogroup" aria-label={label} className={styles.options}>
      {options.map(option => (
        <label key={option.key} className={styles.option}>
          <input
            type="radio"
            name={name}
            checked={option.key === value}
            onChange={() => onChange(option.key)}
          />
          <span
            className={styles.swatch}
            style={{ background: cssColor(option.color), color: cssColor(contrastOn(option.color)) }}
          >
            <CheckRounded />
          </span>
          {option.label}
        </label>
      ))}
    </div>
  );
}
