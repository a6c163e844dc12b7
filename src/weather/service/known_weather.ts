import type { Clock } from '../../base/time/clock.ts';
import { DateTime } from '../../base/time/date_time.ts';
import type { PreferenceChanges, Preferences } from '../../platform/preferences.ts';
import { CityWeather } from './city_weather.ts';

/** The weather of a place, with the question that it answers. */
export interface KnownWeather {
  readonly weather: CityWeather;
  /** Names the place exactly: "id:101020100" or "coords:31.2304,121.4737". */
  readonly key: string;
  /** When the answer came, in milliseconds since 1970. */
  readonly fetchedAt: number;
}

const weatherKey = 'weather_cache_json';
const placeKey = 'weather_cache_source_v1';
const timeKey = 'weather_cache_time_ms';

export function isOfToday({ fetchedAt }: Pick<KnownWeather, 'fetchedAt'>, { today }: Clock): boolean {
  return DateTime.fromInstant(fetchedAt).toDeviceTime().isSameDay(today);
}

/** The weather that was shown last. Null when it is that of another day. */
export function readShownWeather(preferences: Preferences, clock: Clock): KnownWeather | null {
  const text = preferences.getString(weatherKey);
  const key = preferences.getString(placeKey);
  const fetchedAt = preferences.getNumber(timeKey) ?? 0;
  if (!text || !key || !isOfToday({ fetchedAt }, clock)) return null;
  try {
    return { weather: CityWeather.fromJson(JSON.parse(text)), key, fetchedAt };
  } catch (error) {
    // The stored weather can be done without: there will be newer one soon.
    console.error('[WeatherService]', error);
    return null;
  }
}

/** The preferences that store the shown weather, for the next start of the app. */
export function storedWeather({ weather, key, fetchedAt }: KnownWeather): PreferenceChanges {
  return { [weatherKey]: JSON.stringify(weather.toJson()), [placeKey]: key, [timeKey]: fetchedAt };
}
