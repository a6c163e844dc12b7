import { isJsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';

/** A city as the user has saved it, and as it stands in the list of all cities. Two with the same id are the same. */
export interface SavedWeatherCity {
  readonly id: string;
  readonly cityZh: string;
  readonly cityEn: string;
  readonly provinceZh: string;
  readonly provinceEn: string;
  /** The city or area that it belongs to. */
  readonly leaderZh: string;
  readonly leaderEn: string;
  readonly lat: string;
  readonly lon: string;
}

/** Reads a city. Fails for what is none. */
export function readSavedWeatherCity(json: unknown): SavedWeatherCity {
  if (!isJsonObject(json) || !textForm(json.id)) throw new TypeError('A city was expected');
  const text = (key: keyof SavedWeatherCity) => textForm(json[key]) ?? '';
  return {
    id: text('id'),
    cityZh: text('cityZh'),
    cityEn: text('cityEn'),
    provinceZh: text('provinceZh'),
    provinceEn: text('provinceEn'),
    leaderZh: text('leaderZh'),
    leaderEn: text('leaderEn'),
    lat: text('lat'),
    lon: text('lon'),
  };
}
