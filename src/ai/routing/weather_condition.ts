import type { DayForecast } from '../../weather/service/city_weather.ts';

/** Which weather a wish means. The first row with words of the wish decides. */
const rules: readonly (readonly [wish: RegExp, isMet: (weather: string) => boolean])[] = [
  [/不下雨|无雨|没有雨|不雨/, weather => !weather.includes('雨')],
  [/不下雪|无雪/, weather => !weather.includes('雪')],
  [/晴|出太阳|阳光/, weather => weather.includes('晴')],
  [/好天气|天气好|好的天气|适合户外/, weather => !/[雨雪雾霾沙]/.test(weather)],
  [/下雨/, weather => weather.includes('雨')],
  [/下雪/, weather => weather.includes('雪')],
];

/** Whether a day has the weather that the user wants: 不下雨, 晴天, 多云. */
export function weatherMatchesCondition({ weaDay, wea }: DayForecast, wish: string): boolean {
  const weather = weaDay || wea;
  const [, isMet] = rules.find(([words]) => words.test(wish)) ?? [];
  return isMet ? isMet(weather) : weather.includes(wish.replace(/天气|的/g, '').trim());
}
