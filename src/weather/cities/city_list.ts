import { textLines } from '../../base/text/text_lines.ts';
import type { SavedWeatherCity } from '../service/saved_weather_city.ts';

let cities: readonly SavedWeatherCity[] | null = null;

/** The cities and districts of the country, the chief city of each region before the others. Fails where they cannot be had. */
export async function loadCityList(): Promise<readonly SavedWeatherCity[]> {
  cities ??= readCities((await import('../../../assets/cities.tsv?raw')).default);
  return cities;
}

/** Reads the lines of the list. */
export function readCities(text: string): readonly SavedWeatherCity[] {
  let region: readonly string[] = [];
  return textLines(text).map(line => {
    const [id = '', cityZh = '', cityEn = '', lat = '', lon = '', ...ownRegion] = line.split('\t');
    // Only the first city of a region names it.
    if (ownRegion.length > 0) region = ownRegion;
    const [leaderZh = '', leaderEn = '', provinceZh = '', provinceEn = ''] = region;
    return { id, cityZh, cityEn, provinceZh, provinceEn, leaderZh, leaderEn, lat, lon };
  });
}
