import { expect, test } from 'vitest';
import { DateTime } from '../../../base/time/date_time.ts';
import { CityWeather, DayForecast, type HourlyForecast } from '../../service/city_weather.ts';
import { nextHours } from './next_hours.ts';
import { temperatureLine } from './temperature_line.ts';

const lastDay = DateTime.wall(2026, 12, 31);

/** Weather whose temperatures tell day and hour: 15 is 15:00 of the last day of the year, 102 is 2:00 of the next. */
function weatherWith(...days: readonly (readonly number[])[]): CityWeather {
  const forecasts = days.map((hours, offset) => {
    const date = lastDay.addDays(offset).formatDateKey();
    const hourOf = (hour: number) => ({ hours: `${hour}时`, tem: String(100 * offset + hour) });
    return new DayForecast({ date, hours: hours.map(hourOf) as HourlyForecast[] });
  });
  return new CityWeather('上海', '', '', forecasts);
}

const range = (start: number, end: number) =>
  Array.from({ length: end - start }, (_, place) => start + place);
const wholeDays = weatherWith(range(0, 24), range(0, 24));

test.each([
  ['15:40', wholeDays, 15, ['现在', '16:00', '17:00'], '23 100 101', 24],
  ['the last hour of the year', wholeDays, 23, ['现在', '00:00', '01:00'], '23 100 101', 24],
  ['hours that are told from the next one on', weatherWith([16, 17]), 15, ['16:00', '17:00'], '16 17', 2],
  [
    'a list that begins in the morning and ends on the next one',
    weatherWith([...range(8, 24), ...range(0, 8)], [8, 9]),
    21,
    ['现在', '22:00', '23:00'],
    '23 0 1 2 3 4 5 6 7 108 109',
    13,
  ],
  ['no hours', weatherWith([], []), 15, [], '', 0],
])(
  'the hours begin with the present one and go on past midnight: %s',
  (_, weather, hour, labels, part, count) => {
    const hours = nextHours(weather, lastDay.with({ hour, minute: 40 }));
    expect(hours.slice(0, 3).map(({ label }) => label)).toEqual(labels);
    expect(hours.map(({ forecast }) => forecast.tem).join(' ')).toContain(part);
    expect(hours).toHaveLength(count);
  },
);

test('at night the moon takes the place of the sun', () => {
  const nights = nextHours(wholeDays, lastDay.with({ hour: 15 })).filter(({ isNight }) => isNight);
  expect([nights[0]?.label, nights.at(-1)?.label]).toEqual(['18:00', '05:00']);
});

test('the line has a gap where a temperature is missing, and lies flat where all are equal', () => {
  expect(temperatureLine([4, 6, null, 8, null, 5, 5])).toEqual({
    heights: [0, 0.5, null, 1, null, 0.25, 0.25],
    pieces: ['0.5,1 1.5,0.5', '5.5,0.75 6.5,0.75'],
  });
  expect(temperatureLine([20, 20]).pieces).toEqual(['0.5,1 1.5,1']);
});
