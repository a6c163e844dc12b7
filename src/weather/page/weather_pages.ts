import { PageKey } from '../../app_state/page_opener.ts';

/** The page 天气. */
export const weatherPageKey = new PageKey('weather');
/** The page 城市管理. */
export const weatherCitiesPageKey = new PageKey('weather_cities');
