import type { CSSProperties } from 'react';
import { type Color, cssColor } from '../../ui_common/look/color.ts';

/** Hands the colour of a note to the styles of whatever takes it on. */
export function noteColors(color: Color): CSSProperties {
  return color === 0 ? {} : ({ '--note-color': cssColor(color) } as CSSProperties);
}
