import type { DateTime } from '../../../base/time/date_time.ts';
import { nearDayWord } from '../../../calendar_core/days/relative_day_word.ts';
import { weekdayLabel } from '../../../calendar_core/days/weeks.ts';
import {
  cleanTemperature,
  currentTemperatureText,
  joinTexts,
  windText,
} from '../../../weather/page/weather_texts.ts';
import type { Condition, DayForecast } from '../../../weather/service/city_weather.ts';

/** What a card tells of a day. */
export interface WeatherOfDay {
  /** The day: 今天, 明天 or 星期五. */
  readonly name: string;
  /** The place today; on other days the date. */
  readonly note: string;
  readonly condition: Condition;
  /** The present temperature; on other days the highest. */
  readonly temperature: string;
  readonly range: string;
  readonly air: string;
  readonly humidity: string;
  readonly wind: string;
  /** All of it in lines for a hint or a screen reader. The first is the title. */
  readonly spoken: string;
}

/** A day in short: 今天, 明天, then 周五. */
export function nearDayName(date: DateTime, today: DateTime, prefix = '周'): string {
  return nearDayWord(date.daysSince(today), 0, 1) ?? weekdayLabel(date.weekday, prefix);
}

export function weatherOfDay(day: DayForecast, date: DateTime, now: DateTime, place: string): WeatherOfDay {
  const isToday = date.isSameDay(now);
  const name = nearDayName(date, now, '星期');
  const note = isToday ? place : `${date.month}/${date.day}`;
  const condition = day.valueAt(now);
  const temperature = isToday ? currentTemperatureText(day, now) : cleanTemperature(day.tem1);
  const [lowest, highest] = [cleanTemperature(day.tem2), cleanTemperature(day.tem1)];
  const air = joinTexts(day.airLevel, day.air);
  const wind = windText(day);
  const lines = [
    joinParts(name, note),
    joinParts(condition.wea, isToday && `当前${temperature}`),
    `最低${lowest}，最高${highest}`,
    joinParts(air && `空气质量 ${air}`, day.humidity && `湿度 ${day.humidity}`),
    wind,
  ];
  return {
    ...{ name, note, condition, temperature, air, wind, humidity: day.humidity },
    range: `${lowest} / ${highest}`,
    spoken: lines.filter(Boolean).join('\n'),
  };
}

export function joinParts(...parts: readonly (string | false)[]): string {
  return parts.filter(Boolean).join(' · ');
}
