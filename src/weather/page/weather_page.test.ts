import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { Services } from '../../app_state/services.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { Ticker } from '../../base/time/ticker.ts';
import { ToastCenter, toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { CityWeather, DayForecast } from '../service/city_weather.ts';
import { WeatherPlaces } from '../service/weather_places.ts';
import { WeatherService, weatherServiceKey } from '../service/weather_service.ts';
import { WeatherPageState } from './weather_page.ts';

const minute = 60_000;
const city = (name: string) => ({
  ...{ id: name, cityZh: name, cityEn: '', provinceZh: '', provinceEn: '', leaderZh: '', leaderEn: '' },
  ...{ lat: '30', lon: '120' },
});

let device: TestDevice;
let services: Services;
let places: WeatherPlaces;
let weather: WeatherService;
let page: WeatherPageState;
/** The places whose weather was asked for. */
let asked: string[];

beforeEach(async () => {
  device = await createTestDevice({ now: DateTime.wall(2026, 12, 31, 22, 40) });
  asked = [];
  places = new WeatherPlaces(device.preferences);
  for (const name of ['北京', '广州', '上海']) places.chooseCity(city(name));
  weather = new WeatherService({
    ...{ ...device, places },
    async ask({ city: place }) {
      asked.push(place?.cityZh ?? '当前位置');
      return new CityWeather('', '', '', [new DayForecast({ date: '2026-12-31' })]);
    },
  });
  services = new Services()
    .provide(deviceKey, device)
    .provide(tickerKey, new Ticker(device.clock, new ValueNotifier(true)))
    .provide(toastCenterKey, new ToastCenter(device.clock, () => null))
    .provide(pageOpenerKey, { canOpen: () => true, open: vi.fn() })
    .provide(weatherServiceKey, weather);
  page = new WeatherPageState({ services, isWide: false });
  page.attach(() => {});
});
afterEach(async () => {
  await places.finishWrites();
  await device.dispose();
});

const shown = () => page.sources[page.index]?.name;
const active = () => weather.sources.find(({ id }) => id === weather.activeSourceId)?.name;

test('a place that is swiped to is that of the whole app, and one that is chosen elsewhere is shown', () => {
  expect([shown(), active()]).toEqual(['上海', '上海']);
  page.show(2);
  expect([shown(), active()]).toEqual(['广州', '广州']);
  weather.choose('city:北京');
  expect(shown()).toBe('北京');
  weather.removeSource('city:北京');
  expect(shown()).toBe(active());
});

test('当前位置 can be looked at without a position, which changes nothing until there is one', async () => {
  page.show(0);
  expect([shown(), active()]).toEqual(['当前位置', '上海']);
  await Promise.all([page.locate(), page.locate()]);
  expect([shown(), active(), page.isLocating]).toEqual(['当前位置', '上海', false]);
  expect(services.get(toastCenterKey).toast.value?.text).toBe('获取定位失败，请稍后重试');

  page.openCityManagement();
  expect(shown(), 'who goes to the cities comes back to the chosen one').toBe('上海');

  page.show(0);
  device.positions.answer = { latitude: 39.9, longitude: 116.4 };
  await page.locate();
  expect([page.index, weather.activeSourceId]).toEqual([0, 'current']);
});

test('the shown place and its neighbours are loaded, on a wide window all, and again in another hour', async () => {
  const loaded = () => new Promise(resolve => setTimeout(resolve)).then(() => asked.splice(0).join(' '));
  expect(await loaded()).toBe('广州 上海');
  page.props = { services, isWide: true };
  page.propsChanged();
  expect(await loaded()).toBe('北京');
  device.clock.advance(minute);
  expect(await loaded()).toBe('');
  device.clock.advance(20 * minute);
  expect(await loaded()).toBe('北京 广州 上海');
});
