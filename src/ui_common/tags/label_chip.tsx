/*
 * Draws one short label as a chip whose ground, border and text colours all come from the single
 * colour it is given, fitted to the current palette.
 */
import { shortened } from '../../base/text/shortened.ts';
import { usePalette } from '../look/app_theme_provider.tsx';
import { type Color, cssColor, cssTint, layOver, withOpacity } from '../look/color.ts';
import { blendUntilContrast } from '../look/contrast.ts';
import styles from './label_chip.module.css';

interface LabelChipProps {
  readonly label: string;
  readonly color: Color;
  readonly compact?: boolean | undefined;
}

/** A tag or another short label in its colour. */
export function LabelChip({ label, color, compact }: LabelChipProps) {
  const palette = usePalette();
  // The ground is translucent, so the text is blended until it contrasts with this ground laid
  // over the palette's surface.
  const ground = withOpacity(color, palette.brightness === 'light' ? 0.12 : 0.15);
  return (
    <span
      className={`${styles.chip} ${compact ? styles.compact : ''}`}
      style={{
        background: cssTint(ground),
        borderColor: cssColor(withOpacity(color, 0.28)),
        color: cssColor(blendUntilContrast(palette, color, layOver(ground, palette.surface))),
      }}
    >
      {shortened(label, 100)}
    </span>
  );
}
