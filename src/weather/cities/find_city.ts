import { KeywordMatcher } from '../../base/text/keyword_matcher.ts';
import type { Coordinates } from '../../platform/position.ts';
import { metresBetween } from '../service/distance.ts';
import type { SavedWeatherCity } from '../service/saved_weather_city.ts';

type Cities = readonly SavedWeatherCity[];

const mostResults = 200;
/** How far away the nearest city may be, in metres. Whoever is abroad is in none of them. */
const farAway = 100_000;
const endings = ['特别行政区', '自治州', '地区', '新区', '城区', '市', '区', '县', '州', '盟'];

/**
 * The cities that the user may be looking for: first those that are called so, then all in whose names or region it
 * stands.
 */
export function searchCities(cities: Cities, query: string): Cities {
  const names = [query.toLowerCase(), normalizeCityName(query)];
  const called = cities.filter(({ cityZh, cityEn }) => names.includes(cityZh) || names.includes(cityEn));
  const matcher = new KeywordMatcher(query);
  const found = cities.filter(({ cityZh, cityEn, leaderZh, leaderEn, provinceZh, provinceEn }) =>
    matcher.matchesAny([cityZh, cityEn, leaderZh, leaderEn, provinceZh, provinceEn]),
  );
  return [...new Set([...called, ...found])].slice(0, mostResults);
}

/** How a name, and what is left of it without its ending, may mean a city. The surest first. */
const meanings: readonly ((city: SavedWeatherCity, name: string, shortName: string) => boolean)[] = [
  ({ cityZh }, name) => cityZh === name,
  // This comes before other endings are left out, too: 西安市 is not 西安区.
  ({ cityZh }, _, shortName) => cityZh === shortName,
  (city, _, shortName) => shortNamesOf(city).includes(shortName),
  (city, _, shortName) =>
    shortNamesOf(city).some(known => known.includes(shortName) || shortName.includes(known)),
];

/** The city that another program calls so. Of several with one name it is the nearest, where the position is known. */
export function matchCityByName(
  name: string,
  cities: Cities,
  position: Coordinates | null,
): SavedWeatherCity | null {
  const wanted = name.trim();
  if (wanted === '') return null;
  const shortName = normalizeCityName(wanted);
  for (const isMeant of meanings) {
    const first = cities.find(city => isMeant(city, wanted, shortName));
    if (!first) continue;
    const namesakes = cities.filter(({ cityZh }) => cityZh === first.cityZh);
    return (position && nearestCity(namesakes, position)) ?? first;
  }
  return null;
}

/** The name without its ending: 深圳 for 深圳市. */
export function normalizeCityName(name: string): string {
  const ending = endings.find(text => name.endsWith(text) && name !== text);
  return ending ? name.slice(0, -ending.length) : name;
}

function shortNamesOf({ cityZh, leaderZh }: SavedWeatherCity): readonly string[] {
  return [cityZh, leaderZh].map(normalizeCityName);
}

export function nearestCity(cities: Cities, position: Coordinates): SavedWeatherCity | null {
  let nearest: SavedWeatherCity | null = null;
  let shortest = farAway;
  for (const city of cities) {
    const distance = metresBetween(position, { latitude: Number(city.lat), longitude: Number(city.lon) });
    if (distance >= shortest) continue;
    nearest = city;
    shortest = distance;
  }
  return nearest;
}
