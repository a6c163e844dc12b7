import type { Color } from '../../../ui_common/look/color.ts';
import type { AppPalette } from '../../../ui_common/look/palette.ts';

/** The colour for an air index. Undefined where there is no number. */
export function airIndexColor(air: string, { brightness, error }: AppPalette): Color | undefined {
  if (!/^\d+$/.test(air)) return undefined;
  const isDark = brightness === 'dark';
  if (Number(air) > 100) return error;
  if (Number(air) > 50) return isDark ? 0xffdfcd8f : 0xff796523;
  return isDark ? 0xff9bd3b2 : 0xff376b49;
}
