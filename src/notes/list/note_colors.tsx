import type { CSSProperties } from 'react';
import { type Color, cssColor } from '../../ui_common/look/color.ts';

/** For the styles of whatever takes on the colour of a note. */
export function noteColors(color: Color): CSSProperties {
  return color === 0 ? {} : ({ '--note-color': cssColor(color) } as CSSProperties);
}
