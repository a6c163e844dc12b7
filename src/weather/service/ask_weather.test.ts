import { expect, test } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { signedInUsers } from '../../cloud/session/fixtures/signed_in_users.ts';
import { askWeatherWith } from './ask_weather.ts';

const place = { city: null, latitude: 23.13, longitude: 113.28 };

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
