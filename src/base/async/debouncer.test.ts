import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { Debouncer } from './debouncer.ts';

let clock: ManualClock;
let calls: number;
let fails: boolean;
let save: Debouncer;

beforeEach(() => {
  clock = new ManualClock(0);
  calls = 0;
  fails = false;
  save = new Debouncer(clock, 300, async () => {
    calls++;
    if (fails) throw new Error('disk full');
  });
});

afterEach(() => vi.restoreAllMocks());

test('calls once, when nobody has asked again for a while', () => {
  save.schedule();
  clock.advance(299);
  save.schedule();
  clock.advance(299);
  expect(calls).toBe(0);
  clock.advance(1);
  expect(calls).toBe(1);
  clock.advance(1000);
  expect(calls).toBe(1);
});

test('a canceled call is not made', () => {
  save.schedule();
  save.cancel();
  clock.advance(1000);
  expect([calls, save.isWaiting]).toEqual([0, false]);
});

test('flush makes a waiting call at once and tells how it ended', async () => {
  await save.flush();
  expect(calls).toBe(0);

  fails = true;
  save.schedule();
  const outcome = save.flush();
  expect(calls).toBe(1);
  await expect(outcome).rejects.toThrow('disk full');
  clock.advance(1000);
  expect(calls).toBe(1);
});

test('flush tells how a call ends that is still running', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  let finish = () => {};
  let fail: (error: Error) => void = () => {};
  const upload = new Debouncer(
    clock,
    300,
    () =>
      new Promise<void>((resolve, reject) => {
        finish = resolve;
        fail = reject;
      }),
  );
  upload.schedule();
  clock.advance(300);
  let isFlushed = false;
  const flushed = upload.flush().then(() => (isFlushed = true));
  await Promise.resolve();
  expect(isFlushed).toBe(false);
  finish();
  await flushed;

  upload.schedule();
  clock.advance(300);
  const failed = upload.flush();
  fail(new Error('no connection'));
  await expect(failed).rejects.toThrow('no connection');
  await upload.flush();
});
