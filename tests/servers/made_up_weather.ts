import type { Coordinates } from '../../src/platform/position.ts';

type Values = Readonly<Record<string, (place: Coordinates, instant: number) => number>>;

const hourMs = 3_600_000;
const codes = [0, 2, 61, 3, 95, 45, 73, 96];

/** The temperature: the colder, the farther north; warmest at 14:00 in China, and a little different on each day. */
export function temperatureAt({ latitude }: Coordinates, instant: number): number {
  const hour = hourOf(instant);
  const wave = 4 * Math.cos(((hour - 14) / 12) * Math.PI);
  return Math.round((45 - latitude) * 1.5 + wave + (Math.floor(hour / 24) % 4));
}

/** The kind of weather: mornings are clear, afternoons as the day is. */
function codeAt({ latitude }: Coordinates, instant: number): number {
  const hour = hourOf(instant);
  const ofDay = codes[(Math.floor(hour / 24) + Math.round(latitude)) % codes.length] ?? 0;
  return hour % 24 < 11 ? 1 : ofDay;
}

/** Values for an hour, by the names that the public forecast documents. */
export const hourlyValues: Values = {
  temperature_2m: temperatureAt,
  relative_humidity_2m: (_, instant) => 40 + (hourOf(instant) % 50),
  weather_code: codeAt,
  surface_pressure: () => 1012.4,
  visibility: () => 24_140,
  wind_speed_10m: (_, instant) => 6 + (hourOf(instant) % 20),
  wind_direction_10m: (_, instant) => (hourOf(instant) * 15) % 360,
};

export const hourlyPollution: Values = {
  pm2_5: ({ longitude }, instant) => (longitude * 7 + hourOf(instant)) % 160,
  pm10: () => 48,
  ozone: (_, instant) => 60 + (hourOf(instant) % 24),
};

/** Values for a day that begins at this instant. */
export const dailyValues: Values = {
  weather_code: (place, start) => Math.max(...valuesOfDay(codeAt, place, start)),
  temperature_2m_max: (place, start) => Math.max(...valuesOfDay(temperatureAt, place, start)),
  temperature_2m_min: (place, start) => Math.min(...valuesOfDay(temperatureAt, place, start)),
  sunrise: (_, start) => start / 1000 + 5.2 * 3_600,
  sunset: (_, start) => start / 1000 + 18.8 * 3_600,
  uv_index_max: ({ latitude }) => (latitude * 3) % 12,
  wind_speed_10m_max: () => 18.4,
  wind_direction_10m_dominant: ({ longitude }) => (longitude * 40) % 360,
};

function valuesOfDay(valueAt: typeof temperatureAt, place: Coordinates, start: number): number[] {
  return Array.from({ length: 24 }, (_, hour) => valueAt(place, start + hour * hourMs));
}

/** Hours since 1970 in China. */
function hourOf(instant: number): number {
  return Math.floor(instant / hourMs) + 8;
}
