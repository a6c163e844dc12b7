import { type Color, cssColor } from '../look/color.ts';
import styles from './color_swatch_dot.module.css';

/** The colour of a group or calendar, before its name. */
export function ColorSwatchDot({ color }: { readonly color: Color }) {
  return <span className={styles.dot} style={{ background: cssColor(color) }} />;
}
