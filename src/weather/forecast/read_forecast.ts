import type { JsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import type { ZoneRules } from '../../base/time/zone_rules.ts';
import { clockText } from '../../calendar_core/days/date_texts.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import { findZone } from '../../calendar_core/time/zone_database.ts';
import { CityWeather, type Condition, DayForecast } from '../service/city_weather.ts';
import { airQualityOf } from './air_quality.ts';
import { conditionOf } from './conditions.ts';
import { type Row, readRows } from './rows.ts';
import { uvAdvice } from './uv_advice.ts';
import { windDirection, windLevel } from './wind.ts';

export const hourNames = [
  'temperature_2m',
  'relative_humidity_2m',
  'weather_code',
  'surface_pressure',
  'visibility',
  'wind_speed_10m',
  'wind_direction_10m',
] as const;
export const dayNames = [
  'weather_code',
  'temperature_2m_max',
  'temperature_2m_min',
  'sunrise',
  'sunset',
  'uv_index_max',
  'wind_speed_10m_max',
  'wind_direction_10m_dominant',
] as const;
export const airNames = ['pm2_5', 'pm10', 'ozone'] as const;

const noon = 12;

type Hour = Row<(typeof hourNames)[number]>;
type Day = Row<(typeof dayNames)[number]>;
type AirHour = Row<(typeof airNames)[number]>;

/** The rows of one day by its hours, as the clocks there show them. */
type HoursOf<AnyHour> = ReadonlyMap<number, AnyHour>;

export function readForecast(
  forecast: JsonObject,
  air: JsonObject | null,
  city: string,
  instant: number,
): CityWeather {
  // The forecast says by whose clocks its days are told.
  const zone = findZone(textForm(forecast.timezone) ?? '') ?? deviceTimeZone();
  const now = DateTime.inZone(instant, zone).asWall();
  const hours = byDay(readRows(forecast.hourly, hourNames), zone);
  const airHours = byDay(readRows(air?.hourly, airNames), zone);
  // In the forecast each day begins at midnight by the offset of today, also after the clocks have changed.
  const offset = Number(forecast.utc_offset_seconds) || 0;
  const days = readRows(forecast.daily, dayNames).flatMap(day => {
    if (day.time === null) return [];
    const date = DateTime.fromInstant((day.time + offset) * 1000).asWall();
    const key = date.formatDateKey();
    const isToday = date.isSameDay(now);
    return new DayForecast({
      city,
      date: key,
      week: weekdayLabel(date.weekday, '星期'),
      ...readDay(day, zone),
      ...readHours(hours.get(key) ?? new Map(), isToday ? now.hour : noon),
      ...readAir(airHours.get(key) ?? new Map(), isToday ? now.hour : null),
    });
  });
  return new CityWeather(city, '', now.toIso(), days, zone.name);
}

function byDay<AnyHour extends Row<never>>(
  rows: readonly AnyHour[],
  zone: ZoneRules,
): ReadonlyMap<string, HoursOf<AnyHour>> {
  const days = new Map<string, Map<number, AnyHour>>();
  for (const row of rows) {
    if (row.time === null) continue;
    const time = timeOf(row.time, zone);
    const key = time.formatDateKey();
    const hours = days.get(key) ?? new Map<number, AnyHour>();
    days.set(key, hours);
    // When the clocks go back, an hour comes twice.
    if (!hours.has(time.hour)) hours.set(time.hour, row);
  }
  return days;
}

function readDay(day: Day, zone: ZoneRules) {
  return {
    ...conditionOf(day.weather_code),
    tem1: textOf(day.temperature_2m_max),
    tem2: textOf(day.temperature_2m_min),
    sunrise: day.sunrise === null ? '' : clockText(timeOf(day.sunrise, zone)),
    sunset: day.sunset === null ? '' : clockText(timeOf(day.sunset, zone)),
    uvIndex: textOf(day.uv_index_max),
    uvDescription: uvAdvice(day.uv_index_max),
    win: [windDirection(day.wind_direction_10m_dominant)].filter(Boolean),
    winSpeed: windLevel(day.wind_speed_10m_max),
    winMeter: textOf(day.wind_speed_10m_max, 'km/h'),
  };
}

/**
 * The values of a day that come from its hours. What a day has only once, such as its pressure, is that of the present
 * hour.
 */
function readHours(hours: HoursOf<Hour>, present: number) {
  const now = hours.get(present);
  const byDaylight = worstOf(hours, hour => hour >= 6 && hour < 18);
  const byNight = worstOf(hours, hour => hour < 6 || hour >= 18);
  return {
    weaDay: byDaylight.wea,
    weaDayImg: byDaylight.weaImg,
    weaNight: byNight.wea,
    weaNightImg: byNight.weaImg,
    tem: textOf(now?.temperature_2m),
    humidity: textOf(now?.relative_humidity_2m, '%'),
    pressure: textOf(now?.surface_pressure),
    visibility: textOf(now?.visibility, 'km', 1000),
    hours: [...hours].map(([hour, row]) => ({
      hours: clockText({ hour, minute: 0 }),
      ...conditionOf(row.weather_code),
      tem: textOf(row.temperature_2m),
      win: windDirection(row.wind_direction_10m),
      winSpeed: windLevel(row.wind_speed_10m),
    })),
  };
}

function worstOf(hours: HoursOf<Hour>, isWanted: (hour: number) => boolean): Condition {
  const codes = [...hours].flatMap(([hour, row]) => (isWanted(hour) ? (row.weather_code ?? []) : []));
  return conditionOf(Math.max(...codes));
}

/** The air of the present hour, or of the whole day when it is null. */
function readAir(hours: HoursOf<AirHour>, present: number | null) {
  const now = present === null ? null : hours.get(present);
  return airQualityOf(now ? [now] : [...hours.values()]);
}

function timeOf(seconds: number, zone: ZoneRules): DateTime {
  return DateTime.inZone(seconds * 1000, zone);
}

function textOf(value: number | null | undefined, unit = '', size = 1): string {
  return value == null ? '' : `${Math.round(value / size)}${unit}`;
}
