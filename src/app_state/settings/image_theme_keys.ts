/**
 * Lists the image theme keys once, so that the type below and the values accepted from storage
 * stay alike.
 */
export const imageThemeKeys = [
  'cloud_water_jade',
  'mint_breeze',
  'clearing_mist_blue',
  'deep_ocean_blue',
  'twilight_amethyst',
  'quiet_star_river',
  'warm_sand_dawn',
  'maple_twilight',
  'ink_bamboo_mist',
  'sakura_letter',
  'aurora_snowfield',
  'island_morning',
  'golden_ginkgo',
] as const;

export type ImageThemeKey = (typeof imageThemeKeys)[number];
