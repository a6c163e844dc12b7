import type { DateTime } from '../../../base/time/date_time.ts';
import { CityWeather, DayForecast, type HourlyForecast } from '../../service/city_weather.ts';

interface SampleWeather {
  /** The conditions of the days with their pictures, such as "晴 qing". The first is that of today. */
  readonly conditions: readonly string[];
  /** The hour from which on today has the second condition. */
  readonly changesAt?: number;
  readonly lowest: number;
  readonly highest: number;
  /** The hours of today that lack a temperature. */
  readonly unknownHours?: readonly number[];
  readonly details?: Partial<DayForecast>;
}

const usualDetails: Partial<DayForecast> = {
  humidity: '62%',
  visibility: '18 km',
  pressure: '1016',
  sunrise: '06:52',
  sunset: '17:03',
  uvIndex: '3',
  uvDescription: '中等',
  air: '46',
  airLevel: '优',
  win: ['东南风'],
  winSpeed: '3级',
};

/** A week of weather that always looks the same. */
export function sampleWeather(city: string, today: DateTime, sample: SampleWeather): CityWeather {
  const { conditions, lowest, highest, details } = sample;
  const days = Array.from({ length: 8 }, (_, offset) => {
    const [wea = '', weaImg = ''] = (conditions[offset % conditions.length] ?? '').split(' ');
    const low = lowest + Math.round(2 * Math.sin(1.7 * offset));
    const high = highest + Math.round(3 * Math.cos(1.3 * offset));
    return new DayForecast({
      ...{ ...usualDetails, city, wea, weaImg, weaDay: wea, weaDayImg: weaImg },
      date: today.addDays(offset).formatDateKey(),
      ...{ tem: String(high - 2), tem1: String(high), tem2: String(low) },
      hours: Array.from({ length: 24 }, (_, hour) => hourOf(sample, offset, hour, low, high)),
      ...details,
    });
  });
  return new CityWeather(city, '中国', '', days);
}

function hourOf(
  sample: SampleWeather,
  offset: number,
  hour: number,
  low: number,
  high: number,
): HourlyForecast {
  const { conditions, changesAt = 24, unknownHours = [] } = sample;
  const place = offset + (offset === 0 && hour >= changesAt ? 1 : 0);
  const [wea = '', weaImg = ''] = (conditions[place % conditions.length] ?? '').split(' ');
  const warmth = (1 - Math.cos((Math.PI * (hour - 4)) / 10.5)) / 2;
  const isUnknown = offset === 0 && unknownHours.includes(hour);
  return {
    ...{ hours: String(hour).padStart(2, '0'), wea, weaImg, win: '东南风', winSpeed: '3级' },
    tem: isUnknown ? '' : String(Math.round(low + (high - low) * warmth)),
  };
}
