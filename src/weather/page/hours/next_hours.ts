import { DateTime } from '../../../base/time/date_time.ts';
import { clockText } from '../../../calendar_core/days/date_texts.ts';
import {
  type CityWeather,
  type HourlyForecast,
  isNightAt,
  parseHourLabel,
} from '../../service/city_weather.ts';

export interface NextHour {
  readonly forecast: HourlyForecast;
  /** What stands at the hour: 现在, later "16:00". */
  readonly label: string;
  readonly isNow: boolean;
  readonly isNight: boolean;
}

/** The hours from the present one on, past midnight into tomorrow. */
export function nextHours(weather: CityWeather, now: DateTime, count = 24): readonly NextHour[] {
  const hours = new Map<number, HourlyForecast>();
  for (const date of [now.date, now.date.addDays(1)]) {
    let day = date;
    let previous = -1;
    for (const forecast of weather.dayForecast(date)?.hours ?? []) {
      const hour = parseHourLabel(forecast.hours);
      if (hour < 0 || hour > 23) continue;
      // A list that begins in the morning ends on the next one.
      if (hour < previous) day = date.addDays(1);
      previous = hour;
      const { reading } = day.with({ hour });
      if (!hours.has(reading)) hours.set(reading, forecast);
    }
  }
  const present = now.date.with({ hour: now.hour }).reading;
  return [...hours]
    .filter(([reading]) => reading >= present)
    .sort(([a], [b]) => a - b)
    .slice(0, count)
    .map(([reading, forecast]) => {
      const isNow = reading === present;
      const time = DateTime.ofReading(reading);
      const isNight = isNightAt(weather.dayForecast(time), time);
      return { forecast, isNow, isNight, label: isNow ? '现在' : clockText(time) };
    });
}
