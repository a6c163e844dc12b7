import { usePalette } from '../look/app_theme_provider.tsx';
import { type Color, cssColor, cssTint, layOver, withOpacity } from '../look/color.ts';
import { blendUntilContrast } from '../look/contrast.ts';
import styles from './pill_badge.module.css';

interface PillBadgeProps {
  readonly text: string;
  /** The colour of the text, and of its ground, which is paler. Without one the badge is grey. */
  readonly color?: Color | undefined;
  /** The opaque colour on which the badge lies, if not that of a surface. */
  readonly background?: Color | undefined;
}

export function PillBadge({ text, color, background }: PillBadgeProps) {
  const palette = usePalette();
  const tone = color ?? palette.mutedText;
  const ground = withOpacity(tone, color === undefined ? 0.08 : 0.1);
  const textColor = blendUntilContrast(palette, tone, layOver(ground, background ?? palette.surface));
  return (
    <span className={styles.badge} style={{ background: cssTint(ground), color: cssColor(textColor) }}>
      {text}
    </span>
  );
}
