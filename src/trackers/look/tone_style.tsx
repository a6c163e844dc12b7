import type { CSSProperties } from 'react';
import { cssColor } from '../../ui_common/look/color.ts';
import { trackerColor } from './tracker_color.ts';

/** Gives style sheets the colour of an item, as `--tone`. */
export function toneStyle(colorValue: number): CSSProperties {
  return { '--tone': cssColor(trackerColor(colorValue)) } as CSSProperties;
}
