import type { JsonObject } from '../../base/text/json_object.ts';
import type { CityWeather } from '../../weather/service/city_weather.ts';

/** Describes each day of the forecast, by its date. */
export function weatherForDays({ days }: CityWeather): JsonObject {
  return Object.fromEntries(
    days.map(({ date, week, wea, weaDay, tem1, tem2, air }) => [
      date,
      `${date} ${week}: ${weaDay || wea}, 气温${tem2}°-${tem1}°, 空气质量${air}`,
    ]),
  );
}
