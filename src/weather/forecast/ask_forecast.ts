import { withTimeLimit } from '../../base/async/time_limit.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import type { Clock } from '../../base/time/clock.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import type { ServerAddresses } from '../../platform/device.ts';
import type { HttpResponse } from '../../platform/http.ts';
import type { Coordinates } from '../../platform/position.ts';
import type { CityWeather } from '../service/city_weather.ts';
import { airNames, dayNames, hourNames, readForecast } from './read_forecast.ts';

export const forecastAddress = 'https://api.open-meteo.com/v1/forecast';
export const airQualityAddress = 'https://air-quality-api.open-meteo.com/v1/air-quality';

/** How long the weather waits for the air, in milliseconds. */
const longestWaitForAir = 5_000;

/** What is needed of the device. The service has it, too. */
interface ForecastNeeds {
  readonly http: {
    send(request: {
      readonly url: string;
      readonly signal: AbortSignal;
    }): Promise<Pick<HttpResponse, 'status' | 'text'>>;
  };
  readonly clock: Pick<Clock, 'instant' | 'after'>;
  readonly servers: Pick<ServerAddresses, 'forecast' | 'airQuality'>;
}

interface ForecastPlace extends Coordinates {
  readonly name: string;
  /** The zone by whose clocks days and hours are told. Without it, that of the device; "auto" is that of the place. */
  readonly zone?: string;
}

/** Asks the public forecast Open-Meteo, and gives its answer in our own form. Fails when there is none. */
export async function askForecast(
  { http, clock, servers }: ForecastNeeds,
  place: ForecastPlace,
  signal: AbortSignal,
): Promise<CityWeather> {
  const ask = async (address: string, wanted: Readonly<Record<string, string>>): Promise<JsonObject> => {
    const query = new URLSearchParams({
      // The weather is the same a kilometre away, and nobody needs to know where the user lives.
      latitude: place.latitude.toFixed(2),
      longitude: place.longitude.toFixed(2),
      timezone: place.zone ?? deviceTimeZone().name,
      timeformat: 'unixtime',
      ...wanted,
    });
    const response = await http.send({ url: `${address}?${query}`, signal });
    if (response.status !== 200) throw new Error(`The forecast answers with ${response.status}`);
    const json: unknown = JSON.parse(await response.text());
    if (!isJsonObject(json)) throw new TypeError('A forecast was expected');
    return json;
  };
  const weather = ask(servers.forecast ?? forecastAddress, {
    hourly: hourNames.join(),
    daily: dayNames.join(),
    forecast_days: '8',
  });
  const air = ask(servers.airQuality ?? airQualityAddress, {
    hourly: airNames.join(),
    // The forecast of the air goes no further.
    forecast_days: '7',
  });
  const answers = await Promise.all([
    weather,
    withTimeLimit(clock, longestWaitForAir, air).catch(() => null),
  ]);
  return readForecast(...answers, place.name, clock.instant);
}
