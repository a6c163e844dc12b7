import { SystemClock } from '../../src/base/time/clock.ts';
import type { Coordinates } from '../../src/platform/position.ts';
import { loadCityList } from '../../src/weather/cities/city_list.ts';
import { matchCityByName, nearestCity } from '../../src/weather/cities/find_city.ts';
import { askForecast } from '../../src/weather/forecast/ask_forecast.ts';
import { CityWeather } from '../../src/weather/service/city_weather.ts';
import { Limit, tooMany } from '../accounts/limit.ts';
import { ShortMemory } from '../accounts/short_memory.ts';
import { hour, minute, type ServiceClock } from '../service_clock.ts';
import { open, type Routes } from '../web/call.ts';
import type { Fields } from '../web/fields.ts';
import { PlainAnswer } from '../web/plain_answer.ts';
import { invalid, Refusal, serverError } from '../web/refusal.ts';

export interface ForecastAddresses {
  readonly forecast?: string | undefined;
  readonly airQuality?: string | undefined;
}

interface Place extends Coordinates {
  readonly name: string;
}

type Cities = Awaited<ReturnType<typeof loadCityList>>;

const longestWait = 10_000;

/** The weather in the form of the app, which shows it as it comes. */
export async function weatherRoutes(clock: ServiceClock, servers: ForecastAddresses = {}): Promise<Routes> {
  // Once the service runs, no further module can be loaded.
  const cities = await loadCityList();
  const known = new ShortMemory<Promise<string>>(clock, 30 * minute);
  const ofStranger = new Limit(clock, 60, hour);
  const timers = new SystemClock();
  const needs = {
    http: { send: ({ url, signal }: { url: string; signal: AbortSignal }) => fetch(url, { signal }) },
    clock: {
      get instant() {
        return clock.instant;
      },
      after: (milliseconds: number, call: () => void) => timers.after(milliseconds, call),
    },
    servers,
  };

  async function ask(place: Place): Promise<string> {
    const signal = AbortSignal.timeout(longestWait);
    return JSON.stringify((await askForecast(needs, { ...place, zone: 'auto' }, signal)).toJson());
  }

  return {
    'GET /weather/query': open(async ({ fields, origin }) => {
      const place = findPlace(cities, fields);
      if (!place) return weatherAnswer(JSON.stringify(new CityWeather('', '', '', []).toJson()));
      const key = Object.values(place).join();
      let weather = known.get(key);
      if (!weather) {
        ofStranger.count(origin, tooMany, 429, hour / 1000);
        weather = ask(place);
        known.set(key, weather);
      }
      try {
        return weatherAnswer(await weather);
      } catch {
        known.delete(key);
        throw new Refusal(serverError, 503, minute / 1000);
      }
    }),
  };
}

function weatherAnswer(text: string): PlainAnswer {
  return new PlainAnswer('application/json', text);
}

/** The place that was asked for. Null for one that nobody knows. */
function findPlace(cities: Cities, fields: Fields): Place | null {
  if (fields.has('lat') && fields.has('lng')) {
    // Neighbours have one forecast.
    const [latitude = 0, longitude = 0] = ['lat', 'lng'].map(name =>
      Number(Number(fields.text(name)).toFixed(2)),
    );
    if (!(Math.abs(latitude) <= 90 && Math.abs(longitude) <= 180)) throw new Refusal(invalid, 400);
    return { name: nearestCity(cities, { latitude, longitude })?.cityZh ?? '', latitude, longitude };
  }
  const id = fields.text('cityid');
  const city = cities.find(known => known.id === id) ?? matchCityByName(fields.text('city'), cities, null);
  return city && { name: city.cityZh, latitude: Number(city.lat), longitude: Number(city.lon) };
}
