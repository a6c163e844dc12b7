import { type Color, cssColor } from '../look/color.ts';
import styles from './color_swatch_dot.module.css';

/** The dot before the name of a group or calendar, in its colour. */
export function ColorSwatchDot({ color }: { readonly color: Color }) {
  return <span className={styles.dot} style={{ background: cssColor(color) }} />;
}
