import type { DateTime } from '../../base/time/date_time.ts';
import type { DayForecast } from '../service/city_weather.ts';

/** What stands for a value that the forecast does not know. */
export const missingValue = '—';

/** The degrees in a text: 20.5 for "20.5 ℃". Null where there are none. */
export function readTemperature(text: string): number | null {
  const digits = text.replace(/[°℃C\s]/g, '');
  const degrees = digits === '' ? Number.NaN : Number(digits);
  return Number.isFinite(degrees) ? degrees : null;
}

/** A temperature as it is shown: "21°". */
export function cleanTemperature(text: string): string {
  const degrees = text.replace(/[°℃C\s]/g, '');
  return degrees === '' ? missingValue : `${degrees}°`;
}

/** The temperature, "21°", of this hour where the forecast has hours. */
export function currentTemperatureText(day: DayForecast, now: DateTime): string {
  return cleanTemperature(day.hourlyAt(now)?.tem || day.tem);
}

/** The condition, such as 多云: today that of this hour, on other days that of the day. */
export function currentConditionText(day: DayForecast, now: DateTime): string {
  return day.valueAt(now).wea || missingValue;
}

/** The wind of a day: 东南风 3级. Empty when nothing is known. */
export function windText(day: DayForecast): string {
  return joinTexts(day.win[0], day.winSpeed);
}

/** The wind of this hour where it is known, else that of the day. */
export function currentWindText(day: DayForecast, now: DateTime): string {
  const hour = day.hourlyAt(now);
  return joinTexts(hour?.win, hour?.winSpeed) || windText(day);
}

export function joinTexts(...texts: readonly (string | undefined)[]): string {
  return texts.filter(text => text?.trim()).join(' ');
}
