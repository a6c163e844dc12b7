import { type ReactNode, useContext, useState } from 'react';
import { deviceKey } from '../../../app_state/device_services.ts';
import { Services } from '../../../app_state/services.ts';
import { BaseClock, type Cancel, type Clock, SystemClock } from '../../../base/time/clock.ts';
import type { DateTime } from '../../../base/time/date_time.ts';
import { LoadedPreferences } from '../../../platform/loaded_preferences.ts';
import type { Coordinates } from '../../../platform/position.ts';
import type { PreferenceChanges } from '../../../platform/preferences.ts';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import type { CityWeather } from '../../service/city_weather.ts';
import type { SavedWeatherCity } from '../../service/saved_weather_city.ts';
import { WeatherPlaces } from '../../service/weather_places.ts';
import { WeatherService, weatherServiceKey } from '../../service/weather_service.ts';

interface SampleCities {
  /**
   * The weather by the name of a city, or by name and region: "鼓楼, 南京, 江苏". The first city is the chosen one. Null
   * where there is no weather.
   */
  readonly cities: Readonly<Record<string, CityWeather | null>>;
  /** The position of the device. Without it nobody knows where that is. */
  readonly position?: Coordinates | undefined;
}

interface SamplePlacesProps extends SampleCities {
  /** The moment that the clock of the samples always shows. */
  readonly now: DateTime;
  readonly children: ReactNode;
}

/** Pages about the weather with places of their own, for the gallery. */
export function SamplePlaces({ now, cities, position, children }: SamplePlacesProps) {
  const app = useContext(ServicesContext);
  const [services] = useState(() => {
    const device = { ...app.get(deviceKey), clock: new StoppedClock(now) };
    const weather = sampleWeatherService(device.clock, { cities, position });
    return new Services(app).provide(deviceKey, device).provide(weatherServiceKey, weather);
  });
  return (
    <ServicesContext value={services}>
      <main style={{ height: '100dvh' }}>{children}</main>
    </ServicesContext>
  );
}

/** A weather service that says the same whenever it is asked, and keeps nothing. */
export function sampleWeatherService(clock: Clock, { cities, position }: SampleCities): WeatherService {
  const preferences = new PassingPreferences();
  const places = new WeatherPlaces(preferences);
  const names = Object.keys(cities);
  for (const name of names.toReversed()) places.chooseCity(cityNamed(name));
  for (let place = 1; place < names.length; place++) places.move(names.length, place);
  if (position) places.setPosition(position);
  return new WeatherService({
    ...{ places, preferences, clock },
    positions: { find: async () => 'none' },
    async ask({ city }) {
      const known = cities[city?.id ?? ''];
      if (!known) throw new Error('There is no weather');
      return known;
    },
  });
}

const noCity = {
  ...{ cityEn: '', provinceEn: '', leaderEn: '' },
  ...{ lat: '31.2', lon: '121.5' },
};

function cityNamed(name: string): SavedWeatherCity {
  const [cityZh = '', leaderZh = '', provinceZh = ''] = name.split(', ');
  return { ...noCity, id: name, cityZh, leaderZh, provinceZh };
}

class StoppedClock extends BaseClock {
  private readonly timers = new SystemClock();

  constructor(private readonly shown: DateTime) {
    super();
  }

  override get instant(): number {
    return this.shown.instant;
  }

  override after(milliseconds: number, call: () => void): Cancel {
    return this.timers.after(milliseconds, call);
  }
}

class PassingPreferences extends LoadedPreferences {
  override async write(changes: PreferenceChanges): Promise<void> {
    this.entries = this.entriesWith(changes);
  }
}
