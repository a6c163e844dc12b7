import { usePalette } from '../../ui_common/look/app_theme_provider.tsx';
import type { Color } from '../../ui_common/look/color.ts';

/** The colour of an item, or the accent colour where it has none that can be seen. */
export function useItemColor(color: Color | null): Color {
  const { accent } = usePalette();
  return color === null || color >>> 24 === 0 ? accent : color;
}
