import { zonesOfPlace } from '../../calendar_core/time/zone_places.ts';
import type { Coordinates } from '../../platform/position.ts';
import { matchCityByName, normalizeCityName } from '../../weather/cities/find_city.ts';
import type { SavedWeatherCity } from '../../weather/service/saved_weather_city.ts';

type Cities = readonly SavedWeatherCity[];

interface KnownCities {
  /** The user's own cities, which are preferred where others fit as well. */
  readonly saved: Cities;
  readonly all: Cities;
  /** Where the user is: of several cities with one name, the nearest is meant. */
  readonly position: Coordinates | null;
}

const weatherWords = /(?:天气|气温|温度|预报|空气质量|风力|湿度|下雨|降雨)$/;

/** Finds the city that a question names, maybe with its province. A province alone means its capital. */
export function matchCity(name: string, { saved, all, position }: KnownCities): SavedWeatherCity | null {
  const asked = name.trim().replace(weatherWords, '').trim();
  const query = normalizeCityQuery(asked);
  if (query === '') return null;
  const cities = [...saved, ...all];
  // A province is preferred to other places with its name: 河南 is also a county elsewhere.
  const inProvince = cities.filter(({ provinceZh }) => normalizeCityQuery(provinceZh) === query);
  const possible = inProvince.length > 0 ? inProvince : cities;
  const called = matchCityByName(asked, possible, position);
  if (called && [asked, normalizeCityName(asked)].includes(called.cityZh)) return called;
  // Places abroad have no forecast, however they begin: 多伦多 is not 多伦.
  if (inProvince.length === 0 && zonesOfPlace(asked).length > 0) return null;

  let best: SavedWeatherCity | null = null;
  let bestRank = 3;
  for (const city of possible) {
    const isOwn = saved.includes(city);
    const isChief = city.cityZh === city.leaderZh;
    const rank = 4 * cityMatchScore(city, query, asked) + 2 * Number(isOwn) + Number(isChief);
    if (rank > bestRank) [best, bestRank] = [city, rank];
  }
  return best;
}

/**
 * Scores how well a city fits: 100 for one of its names, from 80 on where one begins with the other, else 0. So 万柏林 is
 * not 柏林.
 */
function cityMatchScore(city: SavedWeatherCity, query: string, asked: string): number {
  const { cityZh, provinceZh, leaderZh, cityEn, provinceEn, leaderEn } = city;
  const [own = '', province = '', leader = ''] = [cityZh, provinceZh, leaderZh].map(normalizeCityQuery);
  const names = [own, province, leader, province + own, province + leader, leader + own];
  if (names.includes(query)) return 100;
  // A single character is too little: what is left of 东区 is also the beginning of 东京.
  const others = [...names, cityEn, provinceEn, leaderEn].filter(name => name.length > 1);
  const begun = others.filter(name => name.startsWith(query) || query.startsWith(name));
  if (asked.startsWith(cityZh)) begun.push(cityZh);
  // The longer the part that agrees, the surer the city.
  return begun.length > 0 ? 80 + Math.max(...begun.map(name => Math.min(name.length, query.length, 10))) : 0;
}

/** Leaves out what people add or omit: 北京市 is 北京. */
function normalizeCityQuery(text: string): string {
  return text.toLowerCase().replace(/\s|[省市区县旗盟州特别行政]/g, '');
}
