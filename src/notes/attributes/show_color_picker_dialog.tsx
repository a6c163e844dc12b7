/*
 * Asks for one colour in a shared dialog. The picker holds the colour in its own state, and its
 * buttons hand it over through `close`, so picking alone settles nothing. A caller has to tell two
 * nulls apart: a null result means the user turned away and nothing should change, while `{ color:
 * null }` means that the colour is to be cleared.
 */
import Button from '@mui/material/Button';
import { useState } from 'react';
import { ColorPaletteRow } from '../../ui_common/colors/color_palette_row.tsx';
import { DialogButtons } from '../../ui_common/dialogs/dialog_buttons.tsx';
import type { Close, Presenter } from '../../ui_common/dialogs/presenter.ts';
import { black, type Color } from '../../ui_common/look/color.ts';

const palette: readonly Color[] = [
  0xfff44336,
  0xffe91e63,
  0xff9c27b0,
  0xff673ab7,
  0xff3f51b5,
  0xff2196f3,
  0xff03a9f4,
  0xff00bcd4,
  0xff009688,
  0xff4caf50,
  0xff8bc34a,
  0xffcddc39,
  0xffffeb3b,
  0xffffc107,
  0xffff9800,
  0xffff5722,
  0xff795548,
  0xff9e9e9e,
  0xff607d8b,
  black,
];

/**
 * Where the picker starts when the caller gives no `current`. It is also the sixth colour of the
 * palette.
 */
const firstChoice: Color = 0xff2196f3;

/** What was chosen: a colour, or null for none from now on. */
interface ChosenColor {
  readonly color: Color | null;
}

interface ColorPickerOptions {
  readonly colors?: readonly Color[];
  readonly current?: Color | undefined;
}

/** Asks for a colour. Null when the user turns away. */
export function showColorPickerDialog(
  presenter: Presenter,
  options: ColorPickerOptions = {},
): Promise<ChosenColor | null> {
  return presenter.showSharedDialog<ChosenColor>(
    '选择一个颜色',
    close => <ColorPicker {...options} close={close} />,
    { width: 320 },
  );
}

interface ColorPickerProps extends ColorPickerOptions {
  readonly close: Close<ChosenColor>;
}

function ColorPicker({ colors = palette, current = firstChoice, close }: ColorPickerProps) {
  // `current` counts only for the first render. Pressing 保存 without picking hands over this
  // starting colour.
  const [color, setColor] = useState(current);
  return (
    <>
      <ColorPaletteRow value={color} onChange={setColor} colors={colors} isFixed />
      <DialogButtons>
        <Button onClick={() => close({ color: null })}>清除颜色</Button>
        <Button variant="contained" onClick={() => close({ color })}>
          保存
        </Button>
      </DialogButtons>
    </>
  );
}
