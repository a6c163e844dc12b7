import { PageKey } from '../../app_state/page_opener.ts';

/** The page 选择城市. */
export const weatherCitySearchPageKey = new PageKey('weather_city_search');
