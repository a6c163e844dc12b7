import { DateTime } from '../../../base/time/date_time.ts';
import { nearDayWord } from '../../../calendar_core/days/relative_day_word.ts';
import { weekdayLabel } from '../../../calendar_core/days/weeks.ts';
import type { CityWeather, DayForecast } from '../../service/city_weather.ts';
import { readTemperature } from '../weather_texts.ts';

const weekLength = 7;

export interface WeekDay {
  readonly date: DateTime;
  readonly forecast: DayForecast;
}

/** Today and the six days after it, as far as they are known. */
export function weekForecast(weather: CityWeather, today: DateTime): readonly WeekDay[] {
  const days = new Map<number, WeekDay>();
  for (const forecast of weather.days) {
    const date = DateTime.parse(forecast.date)?.date;
    const offset = date?.daysSince(today) ?? -1;
    if (date && offset >= 0 && offset < weekLength && !days.has(offset)) days.set(offset, { date, forecast });
  }
  return [...days.values()].sort((a, b) => a.date.compareTo(b.date));
}

/** What a day is called in the list: 今天, 明天, 后天, 周五. */
export function forecastDayLabel(date: DateTime, today: DateTime): string {
  return nearDayWord(date.daysSince(today), 0) ?? weekdayLabel(date.weekday, '周');
}

/** The date of a day in the list: "01/06". */
export function forecastDateLabel(date: DateTime): string {
  return date.formatDateKey().slice(5).replace('-', '/');
}

/** Where the temperatures of a day lie among those of the week, from 0 to 1. */
export interface TemperatureRange {
  readonly start: number;
  readonly end: number;
}

/** The range of each day. Null for a day that lacks one of its temperatures. */
export function rangesOfWeek(days: readonly WeekDay[]): readonly (TemperatureRange | null)[] {
  const ends = days.map(({ forecast }) => [readTemperature(forecast.tem2), readTemperature(forecast.tem1)]);
  const known = ends.flat().filter(end => end !== null);
  const low = Math.min(...known);
  const span = Math.max(1, Math.max(...known) - low);
  return ends.map(([lowest = null, highest = null]) =>
    lowest === null || highest === null
      ? null
      : { start: (lowest - low) / span, end: (highest - low) / span },
  );
}
