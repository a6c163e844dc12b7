import type { CSSProperties } from 'react';
import { usePalette } from '../../ui_common/look/app_theme_provider.tsx';
import { type Color, cssColor, layOver, withOpacity } from '../../ui_common/look/color.ts';
import { shadeUntilContrast } from '../../ui_common/look/contrast.ts';

/** The CSS variables for a colour: as text, and as a light background on which this text can be read. */
export function useAccentStyle(accentColor: Color): CSSProperties {
  const { surface } = usePalette();
  const ground = withOpacity(accentColor, 0.1);
  const text = shadeUntilContrast(accentColor, layOver(ground, surface));
  return { '--accent-text': cssColor(text), '--accent-ground': cssColor(ground) } as CSSProperties;
}
