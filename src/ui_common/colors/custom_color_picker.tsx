/*
 * Lets the user choose a colour with a shade area, a hue slider or a text field, all of which work
 * on one CustomColorPickerState. Area and slider each send only their own parts to choose, which
 * keeps the rest, while the text goes through typeHex. Each change updates colour, shade and text
 * as far as it applies, so the controls follow one another. Nothing reaches the caller before the
 * form is submitted.
 */
import Button from '@mui/material/Button';
import Slider from '@mui/material/Slider';
import TextField from '@mui/material/TextField';
import { DialogButtons } from '../dialogs/dialog_buttons.tsx';
import { type Color, channelsOf, cssColor } from '../look/color.ts';
import { useViewState } from '../state/use_view_state.tsx';
import styles from './custom_color_picker.module.css';
import { CustomColorPickerState } from './custom_color_picker.ts';
import { ShadeArea } from './shade_area.tsx';

interface CustomColorPickerProps {
  readonly initialColor: Color;
  /**
   * Gets the last complete colour, even if the text field holds unfinished digits at that moment.
   */
  readonly onSave: (color: Color) => void;
  readonly onCancel: () => void;
}

/** The form in which any colour is chosen, by eye or by its digits. */
export function CustomColorPicker({ initialColor, onSave, onCancel }: CustomColorPickerProps) {
  const state = useViewState(CustomColorPickerState, { initialColor });
  const { hsv, color } = state;
  // The first channel is the opacity, which is left out of the RGB text.
  const [, ...channels] = channelsOf(color);
  return (
    <form
      noValidate
      onSubmit={event => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault();
        onSave(color);
      }}
    >
      <div className={styles.picker}>
        <ShadeArea hsv={hsv} color={color} onChange={shade => state.choose(shade)} />
        <Slider
          className={styles.hue}
          style={{ color: `hsl(${hsv.hue} 100% 50%)` }}
          track={false}
          max={359}
          value={Math.round(hsv.hue)}
          aria-label="色相"
          onChange={(_, hue) => state.choose({ hue })}
        />
        <div className={styles.digits}>
          <span className={styles.sample} style={{ background: cssColor(color) }} />
          <TextField
            className={styles.hex}
            label="颜色代码"
            value={state.hexText}
            onChange={event => state.typeHex(event.target.value)}
            onBlur={() => state.endTyping()}
            onFocus={event => event.target.select()}
            slotProps={{ htmlInput: { spellCheck: false, autoComplete: 'off', enterKeyHint: 'done' } }}
          />
          <span className={styles.rgb}>RGB {channels.join(', ')}</span>
        </div>
      </div>
      <DialogButtons>
        <Button onClick={onCancel}>取消</Button>
        <Button type="submit" variant="contained">
          确定
        </Button>
      </DialogButtons>
    </form>
  );
}
