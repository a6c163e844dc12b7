import { shortened } from '../../base/text/shortened.ts';
import { usePalette } from '../look/app_theme_provider.tsx';
import { type Color, cssColor, cssTint, layOver, withOpacity } from '../look/color.ts';
import { blendUntilContrast } from '../look/contrast.ts';
import styles from './label_chip.module.css';

interface LabelChipProps {
  readonly label: string;
  readonly color: Color;
  readonly compact?: boolean | undefined;
  /** Chosen, or what it is about. */
  readonly emphasised?: boolean | undefined;
  readonly onClick?: (() => void) | undefined;
}

/** A tag or another short label in its colour. */
export function LabelChip({ label: wholeLabel, color, compact, emphasised, onClick }: LabelChipProps) {
  const palette = usePalette();
  const label = shortened(wholeLabel, 100);
  const [light, dark] = emphasised ? [0.22, 0.26] : [0.12, 0.15];
  const ground = withOpacity(color, palette.brightness === 'light' ? light : dark);
  const className = `${styles.chip} ${compact ? styles.compact : ''} ${emphasised ? styles.emphasised : ''}`;
  const style = {
    background: cssTint(ground),
    borderColor: cssColor(withOpacity(color, emphasised ? 0.6 : 0.28)),
    color: cssColor(blendUntilContrast(palette, color, layOver(ground, palette.surface))),
  };
  if (!onClick) {
    return (
      <span className={className} style={style}>
        {label}
      </span>
    );
  }
  return (
    <button type="button" className={className} style={style} onClick={onClick}>
      {label}
    </button>
  );
}
