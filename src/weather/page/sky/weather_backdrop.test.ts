import { expect, test } from 'vitest';
import { DateTime } from '../../../base/time/date_time.ts';
import { CityWeather, DayForecast } from '../../service/city_weather.ts';
import { weatherBackdropFor } from './weather_backdrop.ts';

const now = DateTime.wall(2026, 10, 14, 8, 40);

test.each([
  ['晴', 'clear'],
  ['晴转多云', 'cloudy'],
  ['雷阵雨', 'rain'],
  ['雨夹雪', 'rain'],
  ['雷电', 'storm'],
  ['霾', 'defaultType'],
])('the sky over %s is %s', (wea, kind) => {
  const weather = new CityWeather('', '', '', [new DayForecast({ date: '2026-10-14', wea })]);
  expect(weatherBackdropFor(weather, now).kind).toBe(kind);
  // The weather of yesterday tells nothing of today.
  expect(weatherBackdropFor(weather, now.addDays(1)).kind).toBe('cloudy');
});
