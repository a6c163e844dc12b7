import { usePalette } from '../../ui_common/look/app_theme_provider.tsx';
import type { Color } from '../../ui_common/look/color.ts';

/** Of an item without a colour to be seen: the accent colour. */
export function useItemColor(color: Color | null): Color {
  const { accent } = usePalette();
  return color === null || color >>> 24 === 0 ? accent : color;
}
