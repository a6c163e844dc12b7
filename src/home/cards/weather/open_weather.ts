import { pageOpenerKey } from '../../../app_state/page_opener.ts';
import type { Services } from '../../../app_state/services.ts';
import { weatherCitySearchPageKey } from '../../../weather/cities/city_pages.ts';
import { weatherPageKey } from '../../../weather/page/weather_pages.ts';
import { currentSourceId } from '../../../weather/service/weather_places.ts';
import { type WeatherService, weatherServiceKey } from '../../../weather/service/weather_service.ts';

/** Whether there is a city or a position whose weather may come. */
export function hasPlace({ activeSourceId, position }: WeatherService): boolean {
  return activeSourceId !== currentSourceId || position !== null;
}

/** Opens the page about the weather or, without a city, the choice of one. */
export function openWeather(services: Services): void {
  const isReady = hasPlace(services.get(weatherServiceKey));
  services.get(pageOpenerKey).open(isReady ? weatherPageKey : weatherCitySearchPageKey);
}
