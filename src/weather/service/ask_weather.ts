import type { UserManager } from '../../cloud/session/user_manager.ts';
import type { Device } from '../../platform/device.ts';
import type { Http } from '../../platform/http.ts';
import { CityWeather } from './city_weather.ts';
import type { AskedPlace, AskWeather } from './weather_service.ts';

/** Asks a weather service that somebody has set, else the public forecast. */
export function askWeatherWith(
  { http, clock, servers }: Pick<Device, 'http' | 'clock' | 'servers'>,
  users: Pick<UserManager, 'tokenFor' | 'markSessionExpired'> | null = null,
): AskWeather {
  return async (place, signal) => {
    if (servers.weather) return askService({ http, users }, servers.weather, place, signal);
    const { askForecast } = await import('../forecast/ask_forecast.ts');
    const name = await nameOf(place);
    // All cities are in China, where clocks show one time, also for those who look at them from abroad.
    const zone = place.city ? { zone: 'Asia/Shanghai' } : {};
    return askForecast({ http, clock, servers }, { ...place, ...zone, name }, signal);
  };
}

/** The name of a place. Where the device is, people call it by the nearest city. */
async function nameOf({ city, latitude, longitude }: AskedPlace): Promise<string> {
  if (city) return city.cityZh;
  const { loadCityList } = await import('../cities/city_list.ts');
  const { nearestCity } = await import('../cities/find_city.ts');
  return nearestCity(await loadCityList(), { latitude, longitude })?.cityZh ?? '';
}

interface ServiceNeeds {
  readonly http: Http;
  readonly users: Pick<UserManager, 'tokenFor' | 'markSessionExpired'> | null;
}

async function askService(
  { http, users }: ServiceNeeds,
  address: string,
  { city, latitude, longitude }: AskedPlace,
  signal: AbortSignal,
): Promise<CityWeather> {
  const query = new URLSearchParams(
    city ? { cityid: city.id } : { lat: latitude.toFixed(2), lng: longitude.toFixed(2) },
  );
  const url = `${address}/1.0/weather/query?${query}`;
  const token = users?.tokenFor(url);
  const headers = { 'X-App-Id': 'cvcal', ...(token && { Authorization: `Bearer ${token}` }) };
  const response = await http.send({ url, headers, signal });
  if (response.status === 401 && token) users?.markSessionExpired(undefined, token);
  if (response.status !== 200) throw new Error(`The weather service answers with ${response.status}`);
  return CityWeather.fromJson(JSON.parse(await response.text()));
}
