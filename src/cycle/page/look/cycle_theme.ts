import type { ColorPreset } from '../../../ui_common/look/color_presets.ts';
import { darkPaletteOf, lightPaletteOf } from '../../../ui_common/look/palette.ts';

/** The colours of everything about periods, whatever the user has chosen for the app: a family of #AD5272. */
export const cycleTheme: Pick<ColorPreset, 'light' | 'dark'> = {
  light: {
    ...lightPaletteOf(0xfffbf7f8, 0xffad5272, 0xfff8dfe7, 0xfff7f0f2, 0xffffffff, 0xfff7eff2),
    onSurface: 0xff2f2429,
    onAccentContainer: 0xff6b2944,
    mutedText: 0xff74646b,
    border: 0xffdccdd3,
    divider: 0xffefe5e8,
  },
  dark: {
    ...darkPaletteOf(0xff191516, 0xffeea6bf, 0xff573142, 0xff2e2529, 0xff241e20, 0xff2f272a),
    onAccent: 0xff3b1325,
    onSurface: 0xffeee4e7,
    onAccentContainer: 0xffffdbe6,
    mutedText: 0xffb5a5ab,
    border: 0xff4d4046,
    divider: 0xff3c3236,
  },
};
