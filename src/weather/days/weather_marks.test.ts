import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { Ticker } from '../../base/time/ticker.ts';
import { findZone } from '../../calendar_core/time/zone_database.ts';
import { dayMarkSourcesKey } from '../../month_grid/cell/day_marks.ts';
import { MonthPageState } from '../../month_grid/grid/month_page.ts';
import { sampleServices } from '../../month_grid/grid/samples/sample_services.ts';
import { PlainTextMeasure } from '../../ui_common/text_measure/plain_text_measure.ts';
import { sampleWeatherService } from '../page/samples/sample_places.tsx';
import { sampleWeather } from '../page/samples/sample_weather.ts';
import { weatherPageKey } from '../page/weather_pages.ts';
import { CityWeather } from '../service/city_weather.ts';
import { weatherServiceKey } from '../service/weather_service.ts';
import { WeatherMarks } from './weather_marks.ts';

const hour = 60 * 60_000;

test('a month shows the weather of today and the days to come, and draws only what is new of it', async () => {
  await using device = await createTestDevice({ now: DateTime.wall(2027, 1, 6, 21, 30) });
  const { clock } = device;
  const sample = { lowest: -2, highest: 7, changesAt: 23 };
  const cities = {
    上海: sampleWeather('上海', clock.now, { ...sample, conditions: ['多云 yun', '小雨 yu'] }),
    北京: sampleWeather('北京', clock.now, { ...sample, conditions: ['多云 yun', '晴 qing'] }),
  };
  const weather = sampleWeatherService(clock, { cities });
  const open = vi.fn();
  const ticker = new Ticker(clock, new ValueNotifier(true));
  const services = sampleServices(device, ticker, new PlainTextMeasure(), {})
    .provide(weatherServiceKey, weather)
    .provide(pageOpenerKey, { canOpen: () => true, open });
  services.get(dayMarkSourcesKey).addSource(new WeatherMarks(services));
  await weather.load(weather.activeSourceId);

  const page = new MonthPageState({ services, month: DateTime.wall(2027, 1), width: 700, height: 648 });
  page.attach(() => {});
  const cells = () => page.content.weeks.flatMap(week => week.cells);
  let before = cells();
  const drawn = () => {
    const changed = cells().filter(cell => !before.includes(cell));
    before = cells();
    return changed.map(({ info, marks }) => `${info.date.day} ${marks.weather?.text ?? ''}`);
  };
  expect(cells().every(({ marks }) => marks.weather === undefined)).toBe(true);

  services.get(appSettingsKey).change({ showWeatherInCalendar: true });
  const shown = drawn().filter(text => text.includes('°'));
  expect(shown).toHaveLength(8);
  expect(shown.slice(0, 3)).toEqual(['6 多云 -2° ~ 10°', '7 小雨 0° ~ 8°', '8 多云 -3° ~ 4°']);
  cells()[5]?.marks.weather?.open?.();
  expect(open).toHaveBeenCalledWith(weatherPageKey);

  clock.advance(hour);
  expect(drawn()).toEqual([]);
  clock.advance(hour);
  expect(drawn()).toEqual(['6 小雨 -2° ~ 10°']);
  clock.advance(hour);
  expect(drawn()).toEqual(['6 ', '7 小雨 0° ~ 8°']);

  await weather.load('city:北京');
  weather.choose('city:北京');
  expect(drawn().map(text => text.slice(0, 4))).toEqual(['7 晴 ', '9 晴 ', '11 晴', '13 晴']);
});

test('in the evening today has the weather of a place where the next day has begun', async () => {
  const timeZone = findZone('America/New_York') ?? expect.fail();
  await using device = await createTestDevice({ timeZone, now: DateTime.wall(2027, 1, 5, 20, 30) });
  const { days } = sampleWeather('上海', DateTime.wall(2027, 1, 6), {
    ...{ lowest: -2, highest: 7, conditions: ['多云 yun', '小雨 yu'] },
  });
  const cities = { 上海: new CityWeather('上海', '中国', '', days, 'Asia/Shanghai') };
  const weather = sampleWeatherService(device.clock, { cities });
  const ticker = new Ticker(device.clock, new ValueNotifier(true));
  const services = sampleServices(device, ticker, new PlainTextMeasure(), {});
  services.provide(weatherServiceKey, weather);
  services.get(appSettingsKey).change({ showWeatherInCalendar: true });
  await weather.load(weather.activeSourceId);

  const marks = new WeatherMarks(services);
  const shown = [5, 7].map(day => marks.marksOf(DateTime.wall(2027, 1, day)).weather?.text);
  expect(shown).toEqual(['多云 -2° ~ 10°', '小雨 0° ~ 8°']);
});
