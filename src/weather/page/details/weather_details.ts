import type { DateTime } from '../../../base/time/date_time.ts';
import type { DayForecast } from '../../service/city_weather.ts';
import { currentWindText, joinTexts, missingValue } from '../weather_texts.ts';

export interface WeatherDetail {
  readonly label: string;
  readonly value: string;
}

/** One line about the hours to come. */
export function hourlyCardSubtitle(day: DayForecast, now: DateTime): string {
  if (day.airTips) return day.airTips;
  const { humidity, visibility } = day;
  const parts = [
    currentWindText(day, now),
    humidity && `湿度 ${humidity}`,
    visibility && `能见度 ${visibility}`,
  ];
  return parts.filter(Boolean).join(' · ') || '未来 24 小时天气变化';
}

/** What the card 天气指数 says of a day. */
export function weatherDetails(day: DayForecast, now: DateTime): readonly WeatherDetail[] {
  const { air, airLevel, sunrise, sunset, pressure } = day;
  const values = {
    湿度: day.humidity,
    能见度: day.visibility,
    气压: pressure && `${pressure} hPa`,
    日出日落: (sunrise || sunset) && `${sunrise || missingValue} / ${sunset || missingValue}`,
    空气质量: air && airLevel ? `${air}（${airLevel}）` : air || airLevel,
    紫外线指数: joinTexts(day.uvIndex, day.uvDescription),
    风向风力: currentWindText(day, now),
    空气提示: day.airTips,
  };
  return Object.entries(values).map(([label, value]) => ({ label, value: value || missingValue }));
}

/** What the card 生活指数 says of a day. */
export function lifeIndices(day: DayForecast): readonly WeatherDetail[] {
  return day.index.map(({ title, level, desc }) => ({
    label: title,
    value: [level, desc].filter(Boolean).join('，') || missingValue,
  }));
}

const airColors = {
  优: '#4caf50',
  良: '#8bc34a',
  轻度: '#ff9800',
  中度: '#f44336',
  重度: '#b71c1c',
  严重: '#9c27b0',
};

/** The air of a day, "65 良", with its colour. Null when the air is not known. */
export function describeAir({ air, airLevel }: DayForecast): { text: string; color: string | null } | null {
  const text = joinTexts(air, airLevel);
  if (text === '') return null;
  const [, color = null] = Object.entries(airColors).find(([level]) => airLevel.includes(level)) ?? [];
  return { text, color };
}
