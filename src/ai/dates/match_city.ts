import { zonesOfPlace } from '../../calendar_core/time/zone_places.ts';
import type { Coordinates } from '../../platform/position.ts';
import { matchCityByName, normalizeCityName } from '../../weather/cities/find_city.ts';
import type { SavedWeatherCity } from '../../weather/service/saved_weather_city.ts';

type Cities = readonly SavedWeatherCity[];

interface KnownCities {
  /** The user's own, which come first where others fit as well. */
  readonly saved: Cities;
  readonly all: Cities;
  /** Of several cities with one name, the nearest is meant. */
  readonly position: Coordinates | null;
}

const weatherWords = /(?:天气|气温|温度|预报|空气质量|风力|湿度|下雨|降雨)$/;

/** The city that a question names, maybe with its province. A province alone is its chief city. */
export function matchCity(name: string, { saved, all, position }: KnownCities): SavedWeatherCity | null {
  const asked = name.trim().replace(weatherWords, '').trim();
  const query = normalizeCityQuery(asked);
  if (query === '') return null;
  const cities = [...saved, ...all];
  // 河南 is a county elsewhere, too.
  const inProvince = cities.filter(({ provinceZh }) => normalizeCityQuery(provinceZh) === query);
  const possible = inProvince.length > 0 ? inProvince : cities;
  const called = matchCityByName(asked, possible, position);
  if (called && [asked, normalizeCityName(asked)].includes(called.cityZh)) return called;
  // 多伦多 is not 多伦.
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

/** 100 for one of its names, from 80 on where one begins with the other, else 0: 万柏林 is not 柏林. */
function cityMatchScore(city: SavedWeatherCity, query: string, asked: string): number {
  const { cityZh, provinceZh, leaderZh, cityEn, provinceEn, leaderEn } = city;
  const [own = '', province = '', leader = ''] = [cityZh, provinceZh, leaderZh].map(normalizeCityQuery);
  const names = [own, province, leader, province + own, province + leader, leader + own];
  if (names.includes(query)) return 100;
  // What is left of 东区 is also the beginning of 东京.
  const others = [...names, cityEn, provinceEn, leaderEn].filter(name => name.length > 1);
  const begun = others.filter(name => name.startsWith(query) || query.startsWith(name));
  if (asked.startsWith(cityZh)) begun.push(cityZh);
  // The more of the place it names, the surer it is.
  return begun.length > 0 ? 80 + Math.max(...begun.map(name => Math.min(name.length, query.length, 10))) : 0;
}

/** Without what people leave out or add: 北京市 is 北京. */
function normalizeCityQuery(text: string): string {
  return text.toLowerCase().replace(/\s|[省市区县旗盟州特别行政]/g, '');
}
