import type { CSSProperties } from 'react';
import { cssColor } from '../../ui_common/look/color.ts';
import { trackerColor } from './tracker_color.ts';

/** Hands the colour of an item to the style sheets, as `--tone`. */
export function toneStyle(colorValue: number): CSSProperties {
  return { '--tone': cssColor(trackerColor(colorValue)) } as CSSProperties;
}
