import { expect, test } from 'vitest';
import { DateTime } from '../../../base/time/date_time.ts';
import { pictureOfCondition } from '../../../weather/condition_pictures.ts';
import { DayForecast } from '../../../weather/service/city_weather.ts';
import { weatherOfDay } from './weather_of_day.ts';

const now = DateTime.wall(2027, 1, 6, 15, 20);
const hours = [
  { hours: '14', wea: '晴', weaImg: 'qing', tem: '9', win: '', winSpeed: '' },
  { hours: '15', wea: '小雨', weaImg: 'yu', tem: '8', win: '', winSpeed: '' },
];
const forecast = {
  ...{ wea: '多云', weaImg: 'yun', tem: '5', tem1: '28℃', tem2: '20 °C', hours },
  ...{ air: '46', airLevel: '优', humidity: '62%', win: ['东南风'], winSpeed: '3级' },
};

test.each([
  [
    'today is told by its hour',
    0,
    forecast,
    ['今天 · 上海', '小雨 · 当前8°', '最低20°，最高28°', '空气质量 优 46 · 湿度 62%', '东南风 3级'],
  ],
  ['another day by its highest', 2, forecast, ['星期五 · 1/8', '多云', '最低20°，最高28°']],
  ['what is missing', 1, { ...forecast, tem1: '', wea: '' }, ['明天 · 1/7', '最低20°，最高—']],
])('%s', (_, offset, fields, lines) => {
  const date = now.date.addDays(offset);
  const day = new DayForecast({ ...fields, date: date.formatDateKey() });
  const told = weatherOfDay(day, date, now, '上海');
  expect(told.spoken.split('\n').slice(0, lines.length)).toEqual(lines);
  expect(told.temperature).toBe(offset === 0 ? '8°' : day.tem1 ? '28°' : '—');
});

test('a condition without a picture of its own has one that suits its words', () => {
  const pictures = [
    { wea: '晴', weaImg: 'yun' },
    { wea: '雷阵雨', weaImg: 'stranger' },
    { wea: '', weaImg: '' },
    { wea: '晴', weaImg: '', isNight: true },
  ].map(pictureOfCondition);
  const named = (name: string) => expect.stringContaining(name);
  expect(pictures).toEqual([named('yun'), named('lei'), null, named('qing-ye')]);
});
