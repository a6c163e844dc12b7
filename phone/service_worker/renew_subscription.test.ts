/*
 * Checks that renewSubscription stays silent while signed out, and once a token is stored fetches
 * the key, subscribes with it and posts the result.
 */
import { expect, test } from 'vitest';
import { createTestDevice } from '../../host/testing/test_device.ts';
import { sessionTokenKey } from '../../src/platform/pushed_reminder.ts';
import { renewSubscription } from './renew_subscription.ts';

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
  // Without a token it returns before its first request, so not even the key is asked for.
  expect(http.requests).toEqual([]);

  await secrets.write(sessionTokenKey, '{"text":"token"}');
  await renew();
  const [, told] = http.requests;
  expect(told?.headers).toMatchObject({ authorization: 'Bearer token' });
  // The subscription is a JSON string inside the JSON body. Its ending "key" shows that subscribe
  // got the fetched key.
  expect(JSON.parse(`${told?.body}`)).toEqual({
    registration_id: '{"endpoint":"https://push.example/key"}',
  });
});
