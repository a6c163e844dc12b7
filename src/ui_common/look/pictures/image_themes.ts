import type { ImageThemeKey } from '../../../app_state/settings/image_theme_keys.ts';
import { type Color, opaque } from '../color.ts';

/** A picture behind the whole app, with the colours that go with it. */
export interface ImageTheme {
  readonly key: ImageThemeKey;
  readonly name: string;
  readonly tagline: string;
  readonly colorPresetKey: string;
  readonly brightness: 'light' | 'dark';
  /**
   * The colour behind the picture, and over it as a veil. The veil has an opacity for the theme's tile, for wide
   * windows and for small ones.
   */
  readonly background: Color;
  readonly baseOpacity: number;
  readonly wideOverlayOpacity: number;
  readonly compactOverlayOpacity: number;
  /** The spot on its pictures where texts are hardest to read. */
  readonly hardestSpot: Color;
}

type ThemeRow = readonly [
  key: ImageThemeKey,
  name: string,
  tagline: string,
  colorPresetKey: string,
  brightness: 'light' | 'dark',
  background: Color,
  opacities: readonly [base: number, wide: number, compact: number],
  hardestSpot: Color,
];

const rows: readonly ThemeRow[] = [
  ['cloud_water_jade', '云水青', '东方雅致', 'teal', 'light', 0xf8f7f2, [0.56, 0.64, 0.74], 0x012326],
  ['deep_ocean_blue', '深海蓝', '沉静专注', 'teal', 'dark', 0x071927, [0.48, 0.58, 0.7], 0x5b95a6],
  ['warm_sand_dawn', '暖砂晨曦', '温润从容', 'sandalwood', 'light', 0xfbf6eb, [0.54, 0.64, 0.75], 0x8e5530],
  ['mint_breeze', '草木晴光', '明快生机', 'sage', 'light', 0xf3f8e8, [0.52, 0.62, 0.74], 0x3b6c48],
  ['clearing_mist_blue', '雾霁蓝', '安静通透', 'sky_blue', 'light', 0xf7fafc, [0.58, 0.66, 0.76], 0x0b1d30],
  ['twilight_amethyst', '暮霞紫', '柔和浪漫', 'purple', 'dark', 0x181637, [0.5, 0.6, 0.72], 0xecc59d],
  ['quiet_star_river', '星河夜', '克制高级', 'indigo', 'dark', 0x0e151f, [0.42, 0.54, 0.68], 0x466e81],
  ['maple_twilight', '丹枫暮色', '暖意沉静', 'vermilion', 'dark', 0x2a1716, [0.46, 0.58, 0.7], 0xda976a],
  ['ink_bamboo_mist', '墨竹青岚', '清雅沉稳', 'teal', 'dark', 0x0f2524, [0.48, 0.6, 0.72], 0xc1caa2],
  ['sakura_letter', '樱花春信', '轻盈明媚', 'rose', 'light', 0xfff5f7, [0.56, 0.65, 0.76], 0x5d484d],
  ['aurora_snowfield', '极光雪原', '清冷梦幻', 'teal', 'dark', 0x071b26, [0.44, 0.56, 0.7], 0x679bab],
  ['island_morning', '海岛晨光', '明净舒展', 'sky_blue', 'light', 0xf4fafc, [0.54, 0.64, 0.75], 0x01403e],
  ['golden_ginkgo', '银杏流金', '温暖明朗', 'amber', 'light', 0xfffaed, [0.56, 0.65, 0.76], 0x40352a],
];

/** All image themes, in the order in which they are offered. */
export const imageThemes: readonly ImageTheme[] = rows.map(
  ([key, name, tagline, colorPresetKey, brightness, background, opacities, hardestSpot]) => {
    const [baseOpacity, wideOverlayOpacity, compactOverlayOpacity] = opacities;
    return {
      ...{ key, name, tagline, colorPresetKey, brightness },
      ...{ baseOpacity, wideOverlayOpacity, compactOverlayOpacity },
      background: opaque(background),
      hardestSpot: opaque(hardestSpot),
    };
  },
);

export const ImageTheme = {
  /** The theme with this key. Null for "none". */
  byKey(key: string): ImageTheme | null {
    return imageThemes.find(theme => theme.key === key) ?? null;
  },
};
