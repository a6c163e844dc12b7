import { type Color, opaque } from '../look/color.ts';
import { ViewState } from '../state/view_state.ts';
import { colorDigits } from './color_texts.ts';
import { type Hsv, hsvOf, hsvToColor } from './hsv.ts';

interface CustomColorPickerProps {
  readonly initialColor: Color;
}

export class CustomColorPickerState extends ViewState<CustomColorPickerProps> {
  // Kept beside the colour, which has no hue any more while it is grey.
  hsv = hsvOf(this.props.initialColor);
  color = opaque(this.props.initialColor);
  hexText = colorDigits(this.color);

  choose(parts: Partial<Hsv>): void {
    this.update(() => {
      this.hsv = { ...this.hsv, ...parts };
      this.color = hsvToColor(this.hsv);
      this.hexText = colorDigits(this.color);
    });
  }

  /** Takes the colour as soon as all its six digits are there. */
  typeHex(text: string): void {
    const digits = /^\s*#?([\da-f]{6})\s*$/i.exec(text)?.[1];
    this.update(() => {
      this.hexText = text;
      if (!digits) return;
      this.color = opaque(Number.parseInt(digits, 16));
      this.hsv = hsvOf(this.color);
    });
  }

  /** Shows the chosen colour again, in place of a text that is none. */
  endTyping(): void {
    this.update(() => {
      this.hexText = colorDigits(this.color);
    });
  }
}
