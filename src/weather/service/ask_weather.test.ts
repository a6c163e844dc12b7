import { expect, test } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { ForecastServer } from '../../../tests/servers/forecast_server.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { findZone } from '../../calendar_core/time/zone_database.ts';
import { signedInUsers } from '../../cloud/session/fixtures/signed_in_users.ts';
import { askWeatherWith } from './ask_weather.ts';
import type { SavedWeatherCity } from './saved_weather_city.ts';

const place = { city: null, latitude: 23.13, longitude: 113.28 };

test('the weather of a city goes by its own clocks, also for who looks at it from abroad', async () => {
  const timeZone = findZone('America/New_York');
  if (!timeZone) return expect.fail();
  // In Shanghai it is 09:30 of the next day then.
  await using device = await createTestDevice({ timeZone, now: DateTime.wall(2027, 1, 5, 20, 30) });
  await using server = await ForecastServer.start({ now: () => device.clock.instant });
  const city = { id: '101020100', cityZh: '上海' } as SavedWeatherCity;
  const ask = askWeatherWith({ ...device, servers: server.addresses });
  const there = await ask({ city, latitude: 31.23, longitude: 121.47 }, AbortSignal.timeout(10_000));
  const now = there.timeThere(device.clock.now);
  expect([there.days[0]?.date, now.formatDateKey(), now.hour]).toEqual(['2027-01-06', '2027-01-06', 9]);

  const here = await ask({ city: null, latitude: 40.71, longitude: -74 }, AbortSignal.timeout(10_000));
  expect([here.days[0]?.date, here.timeThere(device.clock.now)]).toEqual(['2027-01-05', device.clock.now]);
});

test.each([
  ['https://service.example', 'Bearer a token', true],
  ['https://weather.example', undefined, false],
])('the weather of %s is asked with the authorization %s', async (weather, authorization, hasEnded) => {
  await using device = await createTestDevice();
  const users = signedInUsers();
  const ask = askWeatherWith({ ...device, servers: { weather } }, users);
  device.http.on(`GET ${weather}/*`, () => ({ status: 401 }));
  await expect(ask(place, AbortSignal.timeout(10_000))).rejects.toThrow('401');
  expect(device.http.requests[0]?.headers?.Authorization).toBe(authorization);
  expect(users.isSessionExpired).toBe(hasEnded);
});
