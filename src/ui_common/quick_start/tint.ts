import { type Color, cssColor } from '../look/color.ts';

/** Sets the colour that the styles here take for whatever is tinted. */
export function tintOf(color: Color | undefined): Record<string, string> {
  return color === undefined ? {} : { '--tint': cssColor(color) };
}
