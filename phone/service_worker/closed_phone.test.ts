/*
 * Runs what the service worker asks of the service without a page, renewing the push address and
 * reporting a shown notice, against a test device. Both tests begin signed out and store a session
 * token midway, so the same call is seen without and with it.
 */
import { expect, test } from 'vitest';
import { createTestDevice } from '../../host/testing/test_device.ts';
import { sessionTokenKey } from '../../src/platform/pushed_reminder.ts';
import { renewSubscription } from './renew_subscription.ts';
import { tellShown } from './tell_shown.ts';

test('the service hears of a new address while the app is closed, as long as somebody is signed in', async () => {
  await using device = await createTestDevice();
  const { http, secrets } = device;
  const service = 'https://service.example';
  const answer = (fields: object) => () => ({ body: JSON.stringify({ errcode: 0, ...fields }) });
  http.on(`GET ${service}/1.0/reminders/push_key`, answer({ key: 'key' }));
  http.on(`POST ${service}/1.0/reminders/sound`, answer({}));
  const subscribe = async (key: string) => ({ endpoint: `https://push.example/${key}` });
  const renew = () => renewSubscription({ secrets, http, service, subscribe });
  await renew();
  expect(http.requests).toEqual([]);

  await secrets.write(sessionTokenKey, '{"text":"token"}');
  await renew();
  // The first request fetches the push key, so the second is the one that carries the address.
  const [, told] = http.requests;
  expect(told?.headers).toMatchObject({ authorization: 'Bearer token' });
  expect(JSON.parse(`${told?.body}`)).toEqual({
    registration_id: '{"endpoint":"https://push.example/key"}',
  });
});

test.each([
  [{ errcode: 0, comes_again: true }, 'early'],
  [{ errcode: 0, comes_again: false }, 'heard'],
  [{ errcode: -11 }, null],
])('the service hears of what was shown, and says whether it comes again: %o', async (answer, outcome) => {
  await using device = await createTestDevice();
  const { http, secrets } = device;
  const needs = { secrets, http, service: 'https://service.example', timezone: 'Europe/London' };
  const pill = { user_id: 7, client_id: 'pill', trigger_time: 1 };
  expect(await tellShown(pill, needs)).toBe(null);
  await secrets.write(sessionTokenKey, '{"text":"token"}');
  // Signed in, but no answer is set up for this request yet: that too must end in null, not in an
  // error.
  expect(await tellShown(pill, needs)).toBe(null);
  http.on('POST https://service.example/1.0/reminders/shown', () => ({ body: JSON.stringify(answer) }));
  expect(await tellShown(pill, needs)).toBe(outcome);
  // The body holds only client_id, trigger_time and timezone, so user_id is taken out of what is
  // expected.
  const { user_id: _, ...shown } = pill;
  expect(JSON.parse(`${http.requests.at(-1)?.body}`)).toEqual({ ...shown, timezone: 'Europe/London' });
});
