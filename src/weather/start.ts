/*
 * Builds the weather service on the device's preferences, provides it to the app and ties its
 * loading to the app's moments. The start asks by force, coming back asks unless the weather is
 * fresh, and in between the minute ticker renews what has become old. The places are returned as a
 * store, so that the caller can wait for their writes.
 */
import { appMomentsKey } from '../app_state/app_moments.ts';
import { deviceKey, tickerKey } from '../app_state/device_services.ts';
import type { FolderStart } from '../app_state/folder_start.ts';
import type { Services } from '../app_state/services.ts';
import type { Cancel } from '../base/time/clock.ts';
import { userManagerKey } from '../cloud/session/user_manager.ts';
import { askWeatherWith } from './service/ask_weather.ts';
import { WeatherPlaces } from './service/weather_places.ts';
import { WeatherService, weatherServiceKey } from './service/weather_service.ts';

export function startWeather(services: Services): FolderStart {
  const device = services.get(deviceKey);
  const places = new WeatherPlaces(device.preferences);
  const weather = new WeatherService({
    ...device,
    places,
    ask: askWeatherWith(device, services.find(userManagerKey)),
  });
  services.provide(weatherServiceKey, weather);
  // Does nothing yet, so that `closed` may come without `started`.
  let endLooking: Cancel = () => {};
  services.get(appMomentsKey).join('WeatherService', {
    started() {
      endLooking = services.get(tickerKey).minutes.listen(() => void weather.refreshIfOld());
      // This is not awaited: an answer may never come.
      void weather.refresh({ force: true });
    },
    back: () => void weather.refresh(),
    closed: () => endLooking(),
  });
  return { stores: [places] };
}
