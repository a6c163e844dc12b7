/*
 * Holds the colour themes and finds their palettes by key. Both palettes of a preset are built
 * once, when the module loads, and a lookup hands out those same objects. `AppThemeProvider`
 * relies on this: its effect that paints the page depends on the palette's identity, so a fresh
 * object on each call would paint again at every render.
 */
import { type AppPalette, darkPaletteOf, lightPaletteOf } from './palette.ts';

/** A colour theme that the user can choose. */
export interface ColorPreset {
  /**
   * Must be unique, since the lookup stops at the first match. Whoever still passes a key that was
   * renamed gets the default preset.
   */
  readonly key: string;
  readonly label: string;
  readonly light: AppPalette;
  readonly dark: AppPalette;
}

/**
 * Stands apart from the list so that the lookup has a fallback that is never undefined. It also
 * has to stay first in the list, as the tests expect. The colours are 0xAARRGGBB: 0xff3b82f6 is
 * the opaque #3b82f6.
 */
const defaultPreset: ColorPreset = {
  key: 'default',
  label: '默认',
  light: lightPaletteOf(0xfff7f8fa, 0xff3b82f6, 0xffeceff5, 0xfff7f8fa, 0xffffffff, 0xffebedf1),
  dark: darkPaletteOf(0xff18181b, 0xff6366f1, 0xff1a1c2a, 0xff1e2130, 0xff23272f, 0xff262a31),
};

/** All colour themes, in the order in which they are offered. */
export const colorPresets: readonly ColorPreset[] = [
  defaultPreset,
  {
    key: 'vermilion',
    label: '朱砂',
    light: lightPaletteOf(0xfffff8f8, 0xffdc2626, 0xfffee2e2, 0xfffff5f5),
    dark: darkPaletteOf(0xff180606, 0xfff87171, 0xff200808, 0xff2a0e0e, 0xff230c0c, 0xff2d1212),
  },
  {
    key: 'rose',
    label: '桃夭',
    light: lightPaletteOf(0xfffff5f6, 0xffe11d48, 0xffffe4e6, 0xfffff1f2),
    dark: darkPaletteOf(0xff180a0e, 0xfffb7185, 0xff200b10, 0xff2a0f16, 0xff231018, 0xff2d1620),
  },
  {
    key: 'coral',
    label: '珊瑚',
    light: lightPaletteOf(0xfffffaf5, 0xffea580c, 0xffffedd5, 0xfffff7ed),
    dark: darkPaletteOf(0xff180d06, 0xfffb923c, 0xff1f1008, 0xff2a160b, 0xff231308, 0xff2d1a0d),
  },
  {
    key: 'amber',
    label: '杏黄',
    light: lightPaletteOf(0xfffffdf5, 0xffd97706, 0xfffef3c7, 0xfffffbf0),
    dark: darkPaletteOf(0xff1a1407, 0xfffbbf24, 0xff231a08, 0xff2a200a, 0xff24190a, 0xff2e220d),
  },
  {
    key: 'sandalwood',
    label: '沉香',
    light: lightPaletteOf(0xfffffcf5, 0xffb45309, 0xfffef3e2, 0xfffffaf0),
    dark: darkPaletteOf(0xff171007, 0xfffcd34d, 0xff1e1508, 0xff271c0b, 0xff231808, 0xff2d200d),
  },
  {
    key: 'sage',
    label: '蒹葭',
    light: lightPaletteOf(0xfff4fef6, 0xff16a34a, 0xffdcfce7, 0xfff0fdf4),
    dark: darkPaletteOf(0xff09180f, 0xff4ade80, 0xff0a1f12, 0xff0d2a18, 0xff122518, 0xff183322),
  },
  {
    key: 'teal',
    label: '松石',
    light: lightPaletteOf(0xfff3fefb, 0xff0d9488, 0xffccfbf1, 0xfff0fdfb),
    dark: darkPaletteOf(0xff091918, 0xff2dd4bf, 0xff091e1c, 0xff0d2927, 0xff132625, 0xff1a3331),
  },
  {
    key: 'sky_blue',
    label: '晴蓝',
    light: lightPaletteOf(0xfff5fbff, 0xff0ea5e9, 0xffe0f2fe, 0xfff0f9ff),
    dark: darkPaletteOf(0xff0a1520, 0xff38bdf8, 0xff0a1929, 0xff0d2137, 0xff162234, 0xff1e3045),
  },
  {
    key: 'indigo',
    label: '靛蓝',
    light: lightPaletteOf(0xfff5f5ff, 0xff4f46e5, 0xffe0e7ff, 0xfff0f0ff),
    dark: darkPaletteOf(0xff0c0b20, 0xff818cf8, 0xff0f0e28, 0xff141332, 0xff131230, 0xff19183d),
  },
  {
    key: 'purple',
    label: '暮山紫',
    light: lightPaletteOf(0xfff8f6ff, 0xff7c3aed, 0xffede9fe, 0xfff5f3ff),
    dark: darkPaletteOf(0xff120a22, 0xffa78bfa, 0xff160d2a, 0xff1c1232, 0xff1c1230, 0xff23183d),
  },
  {
    key: 'gray',
    label: '灰色',
    light: lightPaletteOf(0xfff5f7fa, 0xff475569, 0xffe2e8f0, 0xfff1f5f9),
    dark: darkPaletteOf(0xff111315, 0xff94a3b8, 0xff141619, 0xff1a1d22, 0xff1c1f25, 0xff232830),
  },
];

/**
 * The provider asks for both palettes whatever the mode is, because the ground of a page without a
 * picture names a light and a dark colour at once.
 */
export function selectedLightPalette(colorPresetKey: string): AppPalette {
  return colorPresetOf(colorPresetKey).light;
}

export function selectedDarkPalette(colorPresetKey: string): AppPalette {
  return colorPresetOf(colorPresetKey).dark;
}

/** The colour theme with this key, or the first one when there is none. */
export function colorPresetOf(key: string): ColorPreset {
  // 'rose' gives the third entry; 'Rose' matches none and gives the default, without an error.
  return colorPresets.find(preset => preset.key === key) ?? defaultPreset;
}
