import { setImmediate as nextTurn } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import type { TestAnswer } from '../../../host/testing/test_http.ts';
import { noEffects } from '../../app_state/effects.ts';
import { AppSettings } from '../../app_state/settings/app_settings.ts';
import { ChangeNotifier } from '../../base/change/change_notifier.ts';
import { UserManager } from '../session/user_manager.ts';
import { SyncTriggers } from './sync_triggers.ts';

const address = 'https://service.example';
const hour = 3_600;
const connected = 'data: {"action":"connected"}\n\n';
const notice = (kind: number) => `data: {"action":"sync_notify","data_type":${kind}}\n\n`;

let device: TestDevice;
let users: UserManager;
let settings: AppSettings;
let triggers: SyncTriggers;
/** When each stream and each pull began, in seconds since the start. */
let streams: number[];
let pulls: number[];
let retries: number;
let secondsOfPull: number;
/** What the service says to a new stream. */
let answer: () => TestAnswer;
/** Says something on the newest stream. */
let say: (text: string) => Promise<void>;

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  vi.spyOn(Math, 'random').mockReturnValue(0);
  device = await createTestDevice();
  const { clock, http, preferences } = device;
  const start = clock.instant;
  const now = () => (clock.instant - start) / 1000;
  [streams, pulls, retries, secondsOfPull] = [[], [], 0, 0];
  answer = openStream;
  http.on(`GET ${address}/1.0/user/sse/connect?device_id=*`, () => {
    streams.push(now());
    return answer();
  });
  settings = new AppSettings(preferences, clock);
  users = new UserManager({ device, address, settings, effects: noEffects });
  await users.api.getDeviceId();
  const engine = {
    changes: new ChangeNotifier(),
    isPulling: false,
    lastPullSucceeded: true,
    async pullAll() {
      if (engine.isPulling) return;
      pulls.push(now());
      engine.isPulling = true;
      engine.changes.notify();
      clock.after(secondsOfPull * 1000, () => {
        engine.isPulling = false;
        engine.changes.notify();
      });
    },
  };
  const queue = {
    waiting: [],
    persistAndProcess: async () => {},
    retryDelayedTasks: () => void retries++,
    retryFailedTasks: () => 0,
  };
  triggers = new SyncTriggers({ clock, settings, users, engine, queue });
});
afterEach(() => triggers.stop());

function openStream(): TestAnswer {
  const { readable, writable } = new TextEncoderStream();
  const writer = writable.getWriter();
  say = async text => {
    void writer.write(text);
    await nextTurn();
  };
  void say(connected);
  return { body: readable };
}

async function signIn(id = 7, token = 'a token') {
  await users.applySignInResponse({ token, user_info: { id, nick_name: 'Anna' } });
}

async function pass(seconds: number, eachSecond = (_: number) => {}) {
  await nextTurn();
  for (let second = 1; second <= seconds; second++) {
    device.clock.advance(1_000);
    eachSecond(second);
    await nextTurn();
  }
}
const ping = (second: number) => void (second % 25 === 0 && say(': ping\n\n'));
const openStreams = () => device.http.requests.filter(({ signal }) => signal?.aborted === false).length;
const pauses = () => streams.map((time, index) => time - (streams[index - 1] ?? 0));

test('without changes there is one stream, and a request every 15 minutes', async () => {
  await signIn();
  triggers.start();
  await pass(hour, ping);
  expect([streams, pulls]).toEqual([[0], [0, 900, 1800, 2700, 3600]]);
});

test('each notice is followed by a pull that began after it, and no two of them come within 2 s', async () => {
  await signIn();
  triggers.start();
  await pass(10);
  secondsOfPull = 5;
  await say(notice(2));
  await pass(3);
  await say(notice(2));
  await pass(17);
  expect(pulls).toEqual([0, 10, 17]);
  secondsOfPull = 0;
  await pass(10, second => void (second <= 5 && say(notice(2))));
  expect(pulls.slice(3)).toEqual([31, 33, 35, 37]);
  settings.setSyncScopeEnabled('notes', false);
  await pass(10);
  pulls = [];
  for (const other of [notice(13), notice(7), 'data: {"action":"news"}\n\n', 'data: {\n\n']) await say(other);
  await pass(10);
  expect(pulls).toEqual([]);
});

test('somebody who looks waits for seconds when the service is back, or the network', async () => {
  answer = () => ({ status: 502 });
  await signIn();
  triggers.start();
  await pass(600);
  expect(Math.max(...pauses())).toBe(5);
  answer = openStream;
  await pass(30, ping);
  triggers.online();
  await pass(1);
  expect([streams.at(-1), openStreams()]).toEqual([630, 1]);
  // These requests have no answer, and the stream may be dead without a word. A new one is not.
  for (let request = 0; request < 3; request++) {
    await users.refreshUserInfo();
    await pass(2);
  }
  expect([streams.at(-1), openStreams()]).toEqual([632, 1]);
});

test.each<[string, () => TestAnswer, number[]]>([
  ['is out of reach', () => ({ status: 502 }), [0, 1, 3, 5, 10, 30, 60, 60]],
  ['ends each stream at once', () => ({ body: connected + notice(2) }), [0, 1, 3, 5, 10, 30, 60, 60]],
  ['says nothing any more', openStream, [0, 66, 68]],
  ['has too many streams', () => ({ status: 429 }), [0, 600, 600, 600]],
  ['wants 30 s', () => ({ status: 429, headers: { 'retry-after': '30' } }), [0, 60, 60, 60]],
  ['wants a day', () => ({ status: 429, headers: { 'retry-after': '86400' } }), [0, 3600, 3600, 3600]],
])('a service that %s is asked again after ever longer pauses', async (_, said, expected) => {
  answer = said;
  await signIn();
  triggers.start();
  triggers.hidden();
  await pass(expected.reduce((sum, pause) => sum + pause) + 50);
  expect(pauses()).toEqual(expected);
});

test('a service that has too many streams four times is left alone until somebody looks again', async () => {
  answer = () => ({ status: 429, headers: { 'retry-after': '60' } });
  await signIn();
  triggers.start();
  await pass(100);
  triggers.back();
  await pass(hour);
  expect(streams.length).toBe(4);
  triggers.back();
  await pass(1);
  expect(streams.length).toBe(5);
});

test('not all devices come back to a service at the same moment', async () => {
  vi.spyOn(Math, 'random').mockReturnValue(1);
  answer = () => ({ status: 502 });
  await signIn();
  triggers.start();
  await pass(20);
  // Each pause is half as long again as usual, seen by the full second.
  expect(pauses()).toEqual([0, 2, 5, 8]);
});

test('a stream that has lasted is made anew at once, and what had failed is sent', async () => {
  answer = () => ({ status: 502 });
  await signIn();
  triggers.start();
  await pass(12);
  answer = openStream;
  await pass(30, ping);
  expect([openStreams(), retries]).toEqual([1, 1]);
  streams = [];
  // The last ping was 5 s ago.
  await pass(61);
  expect([streams.length, openStreams(), retries]).toEqual([1, 1, 2]);
});

test('after a sleep it goes on at once, and a short look away costs nothing', async () => {
  await signIn();
  triggers.start();
  await pass(50, ping);
  triggers.back();
  await pass(1);
  expect([streams, pulls]).toEqual([[0], [0]]);
  device.clock.instant += 8 * hour * 1000;
  triggers.back();
  await pass(1);
  expect([streams.length, pulls.length, openStreams()]).toEqual([2, 2, 1]);
});

test('there is a stream only for somebody who is signed in and wants it', async () => {
  const open = async () => {
    await pass(3);
    return openStreams();
  };
  triggers.start();
  expect(await open()).toBe(0);
  await signIn();
  expect(await open()).toBe(1);
  settings.change({ enableCloudSync: false });
  triggers.back();
  expect(await open()).toBe(0);
  settings.change({ enableCloudSync: true });
  expect(await open()).toBe(1);
  await signIn(8, 'another');
  expect([await open(), device.http.requests.at(-1)?.headers]).toEqual([
    1,
    expect.objectContaining({ authorization: 'Bearer another' }),
  ]);
  await users.signOut();
  expect(await open()).toBe(0);
  await signIn();
  triggers.stop();
  expect(await open()).toBe(0);
});

test('a refused token ends the session, unless there is a newer one', async () => {
  await signIn();
  answer = () => {
    // The new session comes while the service answers.
    answer = openStream;
    void signIn(7, 'newer');
    return { status: 401 };
  };
  triggers.start();
  await pass(3);
  expect([users.isSessionExpired, openStreams()]).toEqual([false, 1]);
  answer = () => ({ status: 401 });
  await pass(hour);
  expect([users.isSessionExpired, openStreams(), streams.length]).toEqual([true, 0, 3]);
});
