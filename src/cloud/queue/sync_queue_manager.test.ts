import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { HttpError } from '../../platform/http.ts';
import type { SendResult } from '../synced_kind.ts';
import { type Fate, WishServer } from './fixtures/wish_server.ts';
import type { WishStore } from './fixtures/wish_store.ts';
import { startWishing } from './fixtures/wishing_app.ts';
import type { SyncQueueManager } from './sync_queue_manager.ts';

let device: TestDevice;
let server: WishServer;
let store: WishStore;
let queue: SyncQueueManager;
let counted: string[];

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  device = await createTestDevice();
  server = new WishServer();
  counted = [];
  await start();
});
afterEach(async () => {
  vi.restoreAllMocks();
  await device.dispose();
});

async function start(): Promise<void> {
  const usage = { record: (name: string) => counted.push(name) };
  ({ store, queue } = await startWishing(device, { caldav: server }, usage));
}

/** The app is killed, and started again. */
async function restart(): Promise<void> {
  device = await device.reopen();
  await start();
}

const rows = async (names = 'entityId, operationType, payload, retryCount, errorCode, errorMessage') => {
  await queue.persistQueue();
  const file = await device.openFile('sync_queue.db');
  return (await file.query(`SELECT ${names} FROM sync_queue ORDER BY id`)).map(row => Object.values(row));
};

const arrived = () => vi.waitFor(() => expect(queue.isWaiting('event', 'a')).toBe(false));

/** Makes or deletes a wish as the user does, until the queue has taken note. */
async function wish(text: string | null, categoryId?: string): Promise<void> {
  await store.wish('a', text, categoryId);
  await queue.persistAndProcess();
}

/** Holds the next request until the returned function says what becomes of it. */
function hold(): (fate: Fate) => void {
  let answer: (fate: Fate) => void = () => {};
  const fate = new Promise<Fate>(resolve => {
    answer = resolve;
  });
  server.fateOf = () => {
    server.fateOf = () => 'answered';
    return fate;
  };
  return answer;
}

test('what nobody can send yet waits untried in one row, also when the app is killed', async () => {
  for (const text of ['甲', '乙', '丙']) await wish(text, 'cloud');
  await restart();
  expect(await rows()).toEqual([['a', 'create', null, 0, null, null]]);
  // The code that sends it has yet to be fetched: the change does not count as switched off.
  expect(queue.waiting.map(entry => queue.isEntryPausedByScope(entry))).toEqual([false]);

  queue.addSender('cloud', server);
  await arrived();
  expect(server.requests).toEqual(['create a: 丙']);
  expect(await rows()).toEqual([]);
});

test.each<[string, first: string | null, fate: Fate, then: readonly (string | null)[], requests: string]>([
  ['edited while it is created', '1', 'answered', ['2', '3'], 'create a: 1, update a: 3'],
  ['deleted while it is created', '1', 'answered', [null], 'create a: 1, delete a'],
  ['deleted, and the answer got lost', '1', 'lost', [null], 'create a: 1, delete a'],
  ['deleted, and nothing has left', '1', 'unreachable', [null], 'create a: 1'],
  ['made anew while it is deleted', null, 'answered', ['2', '3'], 'delete a, create a: 3'],
  ['made anew, and the deletion was refused', null, 'refused', ['2'], 'delete a, update a: 2'],
  ['made anew and deleted again', null, 'answered', ['2', null], 'delete a'],
])('%s: the last change comes last', async (_, first, fate, then, requests) => {
  if (first === null) {
    await wish('0');
    await arrived();
    server.requests.length = 0;
  }
  const answer = hold();
  await wish(first);
  await vi.waitFor(() => expect(server.requests).toHaveLength(1));
  for (const text of then) await wish(text);
  answer(fate);
  await arrived();
  expect(server.requests.join(', ')).toBe(requests);
  expect(server.wishes).toEqual(store.wishes.map(({ text }) => `a: ${text}`));
  expect(store.wishes.every(({ isUnsent }) => isUnsent === 0)).toBe(true);
});

test('the queue never knows an id that the record does not have, should the app be killed', async () => {
  const acknowledge = vi.spyOn(store, 'acknowledge').mockReturnValue(new Promise(() => {}));
  await wish('1');
  await vi.waitFor(() => expect(acknowledge).toHaveBeenCalled());
  expect(await rows("coalesce(remoteId, '')")).toEqual([['']]);
  await restart();
  queue.processQueue();
  await arrived();
  expect([store.find('a')?.remoteId, server.wishes]).toEqual([expect.stringMatching(/./), ['a: 1']]);
});

/** Seconds until the next try, after so many. */
async function waitAfter(tries: number): Promise<number> {
  await vi.waitFor(async () => {
    expect(server.requests).toHaveLength(tries);
    expect(await rows('retryCount')).toEqual([[tries]]);
  });
  const [[next] = []] = await rows('nextRetryTime');
  return (Date.parse(String(next)) - device.clock.instant) / 1000;
}

test('what fails is tried again at ever longer intervals, also when the clock was set back', async () => {
  server.fateOf = () => 'refused';
  await wish('1');
  const waits: number[] = [];
  for (let tries = 1; tries <= 6; tries++) {
    waits.push(await waitAfter(tries));
    device.clock.advance((waits.at(-1) ?? 0) * 1000);
  }
  expect(waits).toEqual([1, 5, 15, 60, 300, 300]);

  await waitAfter(7);
  device.clock.instant -= 86_400_000;
  server.fateOf = () => 'answered';
  queue.processQueue();
  await arrived();
});

test.each<[string, SendResult | Error, code: number | null, text: string, firstCreate: string | null]>([
  ['a status of the server', { isSent: false, code: 503 }, 503, '云服务暂时不可用，将自动重试', '1'],
  [
    'what an outside calendar says, whatever numbers are in it',
    { isSent: false, text: '日历只读 (401)' },
    null,
    '日历只读 (401)',
    '1',
  ],
  ['nothing at all', { isSent: false }, null, '未知错误', '1'],
  ['no connection', new HttpError('unreachable', 'x'), -100, '网络连接失败，请检查网络后自动重试', null],
  ['a broken connection', new HttpError('closed', 'x'), -100, '网络连接失败，请检查网络后自动重试', '1'],
  ['no answer in time', new HttpError('timeout', 'x'), 408, '网络请求超时，将自动重试', '1'],
])('%s: is noted as code and text', async (_, outcome, code, text, firstCreate) => {
  queue.addSender('google', {
    async send({ noteCreate }) {
      await noteCreate('1');
      if (outcome instanceof Error) throw outcome;
      return outcome;
    },
  });
  await wish('1', 'google');
  await vi.waitFor(async () =>
    expect(await rows('errorCode, errorMessage, firstCreate, retryCount')).toEqual([
      [code, text, firstCreate, 1],
    ]),
  );
});

test('what failed is tried at once when the way may be free again', async () => {
  const answers = [{ isSent: false, code: 500 }, { isSent: true }] as const;
  let sent = 0;
  queue.addSender('google', { send: async () => answers[sent++] ?? { isSent: true } });
  await wish('1', 'google');
  await vi.waitFor(async () => expect(await rows('errorCode')).toEqual([[500]]));
  queue.retryDelayedTasks();
  await arrived();
});

test('a server that says nothing holds up no other', async () => {
  server.fateOf = () => 'silent';
  await store.wish('b', '1');
  await queue.persistAndProcess();
  await vi.waitFor(() => expect(server.requests).toHaveLength(1));
  queue.addSender('google', { send: async () => ({ isSent: true }) });
  await wish('1', 'google');
  await arrived();
  expect(queue.isWaiting('event', 'b')).toBe(true);
});

test('what the user has just changed goes before thousands that wait', async () => {
  const sent: string[][] = [];
  queue.addSender('cloud', {
    async sendTogether(changes) {
      sent.push(changes.map(({ id }) => id));
      if (sent.length === 2) await store.wish('a', 'now', 'cloud');
      device.clock.advance(1_000);
      return changes.map(() => ({ isSent: true }));
    },
  });
  const many = Array.from({ length: 300 }, (_, index) => `${index}`);
  await store.wishAll(many, 'cloud');
  await queue.persistAndProcess();
  await vi.waitFor(() => expect(sent.flat()).toHaveLength(301));
  expect(sent.findIndex(ids => ids.includes('a'))).toBe(2);
});

test('an error that would come again waits for the user', async () => {
  let code = 401;
  const send = vi.fn(async () => (code === 0 ? { isSent: true as const } : { isSent: false as const, code }));
  queue.addSender('google', { send });
  await wish('1', 'google');
  await vi.waitFor(async () => expect(await rows('retryCount, nextRetryTime')).toEqual([[5, null]]));
  device.clock.advance(86_400_000);
  queue.retryDelayedTasks();
  await queue.persistQueue();
  expect([send.mock.calls.length, counted]).toEqual([1, ['sync_fail_auth']]);

  // The server of the event was asked for what is new.
  queue.retryRefusedTasks();
  await vi.waitFor(() => expect(send).toHaveBeenCalledTimes(2));
  await vi.waitFor(async () => expect(await rows('retryCount')).toEqual([[5]]));
  code = 0;
  expect(queue.retryFailedTasks()).toBe(1);
  await arrived();
});

test('a window that is taken over stores the last answer, and sends nothing more', async () => {
  const answer = hold();
  await wish('1');
  await vi.waitFor(() => expect(server.requests).toHaveLength(1));
  const stopped = queue.stop();
  answer('answered');
  await stopped;
  expect([await rows(), store.wishes[0]?.isUnsent]).toEqual([[], 0]);

  await wish('2');
  expect([await rows('operationType'), server.requests]).toEqual([[['update']], ['create a: 1']]);
});

test('nothing waits of what never left, of calendars that are gone, and of examples', async () => {
  await wish('1', 'cloud');
  await wish(null, 'cloud');
  expect(await rows()).toEqual([]);

  await wish('1', 'cloud');
  await store.forget('a');
  await restart();
  expect(await rows()).toEqual([]);

  await wish('2', 'google');
  expect(queue.isWaiting('event', 'a')).toBe(true);
  await queue.cancelCalendarSyncTasks(['google']);
  expect(await rows()).toEqual([]);

  const demo = await startWishing({ ...device, isDemo: true }, { caldav: server });
  await demo.store.wish('a', '3');
  await demo.queue.persistAndProcess();
  expect([await rows(), server.requests]).toEqual([[], []]);
});

test('a queue that cannot be stored keeps nobody from saving, and is stored with the next change', async () => {
  const file = new Sqlite(join(device.dataFolder, 'sync_queue.db'));
  file.exec("CREATE TRIGGER full BEFORE INSERT ON sync_queue BEGIN SELECT RAISE(ABORT, 'full'); END");
  await store.wish('a', '1', 'cloud');
  await expect(queue.persistQueue()).rejects.toThrow('full');
  expect(queue.lastSaveError).toMatch('本地同步任务保存失败，请重试：');

  file.exec('DROP TRIGGER full');
  file.close();
  await store.wish('b', '2', 'cloud');
  expect(await rows('entityId')).toEqual([['a'], ['b']]);
  expect(queue.lastSaveError).toBeNull();
});

test('what is unsent and does not wait does so once another version of it has come', async () => {
  await wish('tea', 'outlook');
  const [entry] = queue.waiting;
  const kind = queue.kindOf('event');
  if (!entry || !kind) throw new Error();
  await queue.takeBack(entry);
  await queue.noteMet(kind, [{ id: 'a', remoteId: '7', theirs: null }]);
  expect(queue.waiting).toMatchObject([{ entityId: 'a', remoteId: '7' }]);
});
