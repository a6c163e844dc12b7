import { type Color, cssColor } from '../look/color.ts';

/** For the styles of whatever is tinted with a colour of its own. */
export function tintOf(color: Color | undefined): Record<string, string> {
  return color === undefined ? {} : { '--tint': cssColor(color) };
}
