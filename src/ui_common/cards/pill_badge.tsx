import { usePalette } from '../look/app_theme_provider.tsx';
import { type Color, cssColor, layOver, withOpacity } from '../look/color.ts';
import { blendUntilContrast } from '../look/contrast.ts';
import styles from './pill_badge.module.css';

interface PillBadgeProps {
  readonly text: string;
  /** Without one the badge is grey. */
  readonly color?: Color | undefined;
}

export function PillBadge({ text, color }: PillBadgeProps) {
  const palette = usePalette();
  const tone = color ?? palette.mutedText;
  const ground = withOpacity(tone, color === undefined ? 0.08 : 0.1);
  const textColor = blendUntilContrast(palette, tone, layOver(ground, palette.surface));
  return (
    <span className={styles.badge} style={{ background: cssColor(ground), color: cssColor(textColor) }}>
      {text}
    </span>
  );
}
