import type { SavedWeatherCity } from '../service/saved_weather_city.ts';

/** The regions that tell a city from others of its name: 南京 and 江苏 for 鼓楼. None for 上海. */
export function regionsOf({ cityZh, leaderZh, provinceZh }: SavedWeatherCity): readonly string[] {
  return [...new Set([leaderZh, provinceZh])].filter(region => region !== '' && region !== cityZh);
}
