/*
 * Offers colours as a group of radio buttons, with a button at the end that opens a picker for any
 * other colour. The parent owns the selected colour: a click or a picked colour only goes out
 * through onChange, and the row shows it once it comes back as value. The row itself remembers
 * each value it has been given, so that an own colour can be chosen again after another one.
 */
import AddRounded from '@mui/icons-material/AddRounded';
import CheckRounded from '@mui/icons-material/CheckRounded';
import { useId, useState } from 'react';
import { presenterKey } from '../dialogs/presenter.ts';
import { Hint } from '../hints/hint.tsx';
import { type Color, contrastOn, cssColor } from '../look/color.ts';
import { useService } from '../state/services_context.tsx';
import styles from './color_palette_row.module.css';
import { colorDigits, colorName } from './color_texts.ts';
import { materialColors } from './palettes.ts';
import { pickCustomColor } from './pick_custom_color.tsx';

interface ColorPaletteRowProps {
  readonly value: Color;
  readonly onChange: (color: Color) => void;
  /**
   * Without these the row shows materialColors. They also serve as React keys, so a fixed row
   * needs them to be distinct.
   */
  readonly colors?: readonly Color[] | undefined;
  /** Whether only these colours can be chosen, and none of the user's own. */
  readonly isFixed?: boolean | undefined;
  /**
   * Set on the fieldset, which turns off the radio buttons and the button for an own colour
   * together.
   */
  readonly disabled?: boolean | undefined;
}

/** A choice of colours. A colour of the user's own stays in the row as long as the row is shown. */
export function ColorPaletteRow({
  value,
  onChange,
  colors = materialColors,
  isFixed = false,
  disabled = false,
}: ColorPaletteRowProps) {
  // Radio buttons with one name exclude each other, so two rows on a page need different names.
  const name = useId();
  const [chosen, setChosen] = useState<readonly Color[]>([value]);
  // Setting state while rendering makes React render again at once; the check ends this after one
  // round, as the value is then included.
  if (!chosen.includes(value)) setChosen([...chosen, value]);
  // The Set drops repeats but keeps the first place, so a chosen colour that is in the palette
  // stays where it was and others follow at the end.
  const swatches = isFixed ? colors : [...new Set([...colors, ...chosen])];
  return (
    <fieldset aria-label="颜色" disabled={disabled} className={styles.palette}>
      {swatches.map(color => (
        <label key={color} className={styles.swatch} title={colorName(color)}>
          <input
            type="radio"
            name={name}
            checked={color === value}
            aria-label={`颜色 ${colorDigits(color)}`}
            onChange={() => onChange(color)}
          />
          <span style={{ background: cssColor(color), color: cssColor(contrastOn(color)) }}>
            <CheckRounded />
          </span>
        </label>
      ))}
      {!isFixed && <CustomColorButton value={value} onChange={onChange} />}
    </fieldset>
  );
}

function CustomColorButton({ value, onChange }: Pick<ColorPaletteRowProps, 'value' | 'onChange'>) {
  const presenter = useService(presenterKey);

  async function pick(): Promise<void> {
    const color = await pickCustomColor(presenter, value);
    if (color !== null) onChange(color);
  }

  return (
    <Hint title="自定义颜色">
      <button type="button" className={styles.custom} onClick={pick}>
        <span>
          <AddRounded />
        </span>
      </button>
    </Hint>
  );
}
