import type { SpecialEventType } from '../../app_state/enumerations.ts';
import type { ImageThemeKey } from '../../app_state/settings/image_theme_keys.ts';

export interface CoverPreset {
  readonly key: string;
  readonly name: string;
  readonly kind: SpecialEventType;
  readonly picture: ImageThemeKey;
  /** Which part of the picture stays in sight, as `object-position`. */
  readonly alignment: string;
  /** Red, green and blue of the layer over the picture, on which white text can be read. */
  readonly tint: string;
  readonly shade: number;
}

/** The key that is stored for a special day without a picture. */
export const noCoverKey = 'none';

type PresetRow = readonly [
  key: string,
  name: string,
  picture: ImageThemeKey,
  tint: string,
  alignment?: string,
  shade?: number,
];

const presets: readonly CoverPreset[] = [
  ...presetsFor('birthday', [
    ['birthday_blossom', '樱花祝福', 'sakura_letter', '155 49 90', 'right top'],
    ['birthday_mint', '晴光心愿', 'mint_breeze', '53 111 99'],
    ['birthday_twilight', '暮霞心愿', 'twilight_amethyst', '106 70 124'],
    ['birthday_starlight', '星河祝愿', 'quiet_star_river', '37 56 88'],
    ['birthday_island', '晴海微风', 'island_morning', '23 102 123'],
    ['birthday_ginkgo', '金色祝福', 'golden_ginkgo', '128 83 31'],
  ]),
  ...presetsFor('anniversary', [
    ['anniversary_warm', '暖砂时光', 'warm_sand_dawn', '137 83 56'],
    ['anniversary_ginkgo', '流金岁月', 'golden_ginkgo', '128 83 31', 'left top'],
    ['anniversary_sakura', '樱语相伴', 'sakura_letter', '155 49 90'],
    ['anniversary_maple', '丹枫旧忆', 'maple_twilight', '120 63 54'],
    ['anniversary_jade', '云水长久', 'cloud_water_jade', '53 107 104'],
    ['anniversary_stars', '星河相守', 'quiet_star_river', '37 56 88'],
  ]),
  ...presetsFor('countdown', [
    ['countdown_island', '海岛晨光', 'island_morning', '23 102 123'],
    ['countdown_aurora', '极光目标', 'aurora_snowfield', '19 60 80', 'center', 0.36],
    ['countdown_mist', '雾霁新程', 'clearing_mist_blue', '54 101 132'],
    ['countdown_ocean', '深海远航', 'deep_ocean_blue', '23 70 93'],
    ['countdown_bamboo', '青竹向上', 'ink_bamboo_mist', '40 91 80'],
    ['countdown_dawn', '晨曦可期', 'warm_sand_dawn', '137 83 56'],
  ]),
];

function presetsFor(kind: SpecialEventType, rows: readonly PresetRow[]): readonly CoverPreset[] {
  return rows.map(([key, name, picture, tint, alignment = 'center', shade = 0.42]) => {
    return { key, name, kind, picture, alignment, tint, shade };
  });
}

export function coverPresetsOf(kind: SpecialEventType): readonly CoverPreset[] {
  return presets.filter(preset => preset.kind === kind);
}

/**
 * The cover for a stored key; null for none. A missing key, or one of another kind, gives the first picture of the
 * kind.
 */
export function findCoverPreset(kind: SpecialEventType, key: string | null): CoverPreset | null {
  if (key === noCoverKey) return null;
  const own = coverPresetsOf(kind);
  return own.find(preset => preset.key === key) ?? own[0] ?? null;
}

/** The key that a form shows as chosen, for a stored one. */
export function shownCoverKey(kind: SpecialEventType, key: string | null): string {
  return findCoverPreset(kind, key)?.key ?? noCoverKey;
}
