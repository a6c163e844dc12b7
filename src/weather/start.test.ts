/*
 * Runs the weather from `startWeather` down to a local forecast server, with app moments, minute
 * ticker and visibility in the test's hands. One story passes through silence, recovery, a hidden
 * app and sleep, and each step builds on the clock and the weather left by the one before.
 */
import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../host/testing/test_device.ts';
import { ForecastServer } from '../../tests/servers/forecast_server.ts';
import { temperatureAt } from '../../tests/servers/made_up_weather.ts';
import { AppMoments, appMomentsKey, type Moment } from '../app_state/app_moments.ts';
import { deviceKey, tickerKey } from '../app_state/device_services.ts';
import { Services } from '../app_state/services.ts';
import { ValueNotifier } from '../base/change/change_notifier.ts';
import { Ticker } from '../base/time/ticker.ts';
import { weatherServiceKey } from './service/weather_service.ts';
import { startWeather } from './start.ts';

const minute = 60_000;
const place = { latitude: 23.13, longitude: 113.28 };
const guangzhou = {
  ...{
    id: '101280101',
    cityZh: '广州',
    cityEn: '',
    provinceZh: '',
    provinceEn: '',
    leaderZh: '',
    leaderEn: '',
  },
  ...{ lat: '23.1252', lon: '113.2806' },
};

test('the weather is there as soon as the forecast speaks again, is new after sleep, and rests while nobody looks', async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  await using device = await createTestDevice();
  const { clock } = device;
  await using server = await ForecastServer.start({ now: () => clock.instant });
  const isVisible = new ValueNotifier(true);
  const moments = new AppMoments();
  const services = new Services()
    .provide(deviceKey, { ...device, servers: server.addresses })
    .provide(tickerKey, new Ticker(clock, isVisible))
    .provide(appMomentsKey, moments);
  const { stores = [] } = startWeather(services);
  const reach = (moment: Moment) => moments.tasksAt(moment).map(({ run }) => run());
  const weather = services.get(weatherServiceKey);
  const present = () => {
    const now = weather.currentCityWeather?.timeThere(clock.now);
    return now && weather.dayForecast(now)?.hourlyAt(now)?.tem;
  };
  // The expected temperature follows the clock, so weather kept from an earlier hour does not pass
  // for new.
  const isNew = () => vi.waitFor(() => expect(present()).toBe(String(temperatureAt(place, clock.instant))));

  reach('started');
  // Nothing is chosen and no position is known, so even the forced refresh at the start has no
  // place to ask about.
  expect(server.requests).toEqual([]);
  server.mannerOf = () => 'silent';
  weather.addCity(guangzhou);
  clock.advance(14_000);
  expect(weather.isLoading('city:101280101')).toBe(true);
  // 14 and 1 seconds make the 15 after which a silent server is given up.
  clock.advance(1_000);
  await vi.waitFor(() => expect(weather.isLoading('city:101280101')).toBe(false));
  expect(weather.currentCityWeather).toBeNull();
  server.mannerOf = () => 'whole';
  // This completes the first minute: 15 + 45 = 60 seconds. The ticker fires, and weather that was
  // never answered counts as old, so it is asked for again.
  clock.advance(45_000);
  await isNew();

  isVisible.value = false;
  const asked = server.requests.length;
  clock.advance(3 * 60 * minute);
  expect(server.requests).toHaveLength(asked);
  // Setting the instant runs no timers, so only the moment `back` can bring the new weather.
  clock.instant += 60 * minute;
  const before = weather.currentCityWeather;
  reach('back');
  await vi.waitFor(() => expect(weather.currentCityWeather).not.toBe(before));
  await isNew();
  reach('closed');
  for (const store of stores) await store.finishWrites();
});
