import { expect, test } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { CloudRequestThrottle } from './request_throttle.ts';

const begin = DateTime.utc(2026, 1, 1).instant;

interface Sent {
  readonly items: number;
  readonly bytes?: number;
  readonly status?: number;
  readonly retryAfter?: string;
  readonly isReport?: boolean;
}

/** After how many seconds each of these requests was sent, when all are wanted at once. */
async function timesOf(requests: readonly Sent[]): Promise<readonly number[]> {
  const clock = new ManualClock(begin);
  const throttle = new CloudRequestThrottle(clock, () => clock.instant);
  const times: number[] = [];
  const sent = requests.map(({ items, bytes = 1_000, status = 200, retryAfter, isReport = false }) => {
    const send = async () => {
      times.push((clock.instant - begin) / 1000);
      return { status, headers: new Map(retryAfter ? [['retry-after', [retryAfter]]] : []) };
    };
    return throttle.run(items, bytes, send, { isReport });
  });
  const all = Promise.all(sent).then(() => true);
  while (!(await Promise.race([all, new Promise(resolve => setImmediate(resolve, false))]))) {
    clock.advance(1_000);
  }
  return times;
}

const single = { items: 1 };
const large = { items: 1, bytes: 300_000 };

test.each<[string, readonly Sent[], readonly number[]]>([
  ['batches', [{ items: 60 }, { items: 60 }, { items: 2 }, single], [0, 4, 8, 10]],
  ['large ones, and a small one after them', [large, single, large, single], [0, 0, 4, 4]],
  ['changes before reports', [{ items: 50, isReport: true }, { items: 50 }, { items: 50 }], [0, 2, 2]],
  ['many small ones', Array(51).fill(single), [...Array(50).fill(0), 2]],
  ['after so many seconds', [{ items: 1, status: 503, retryAfter: '120' }, single], [0, 120]],
  ['after so many days', [{ items: 1, status: 429, retryAfter: '864000' }, single], [0, 3_600]],
  ['without a time', [{ items: 1, status: 429, retryAfter: 'abc' }, single], [0, 5]],
  ['at a time', [{ items: 1, status: 503, retryAfter: 'Thu, 01 Jan 2026 00:00:30 GMT' }, single], [0, 30]],
])('waits between requests: %s', async (_, requests, times) => {
  expect(await timesOf(requests)).toEqual(times);
});

test('one that fails keeps nobody from being sent', async () => {
  const clock = new ManualClock(begin);
  const throttle = new CloudRequestThrottle(clock, () => clock.instant);
  const lost = throttle.run(1, 10, () => Promise.reject(new Error('There is no network')));
  const next = throttle.run(1, 10, async () => ({ status: 200, headers: new Map() }));
  await expect(lost).rejects.toThrow('no network');
  expect((await next).status).toBe(200);
});

test('what follows from a change leaves right behind it, and does not wait for its answer', async () => {
  const clock = new ManualClock(begin);
  const throttle = new CloudRequestThrottle(clock, () => clock.instant);
  const reply = { status: 200, headers: new Map<string, readonly string[]>() };
  const sent: string[] = [];
  let answer = () => {};
  const change = throttle.run(1, 10, () => {
    sent.push('change');
    return new Promise<typeof reply>(resolve => {
      answer = () => resolve(reply);
    });
  });
  const send = async () => {
    sent.push('report');
    return reply;
  };
  await throttle.run(1, 10, send, { isReport: true });
  expect(sent).toEqual(['change', 'report']);
  answer();
  await change;
});
