import { beforeEach, expect, test } from 'vitest';
import { KeyedTaskLock } from './keyed_task_lock.ts';

let lock: KeyedTaskLock;
let log: string[];

beforeEach(() => {
  lock = new KeyedTaskLock();
  log = [];
});

/** A job that runs until it is told to end. */
function openJob(name: string) {
  let end = () => {};
  let fail: (error: Error) => void = () => {};
  const ended = new Promise<void>((resolve, reject) => {
    end = resolve;
    fail = reject;
  });
  const run = async () => {
    log.push(name);
    await ended;
    return name;
  };
  return { run, end, fail };
}

const settle = () => new Promise(resolve => setTimeout(resolve));

test('jobs that share a key wait for each other, even for one that fails; others do not', async () => {
  const a = openJob('a');
  const b = openJob('b');
  const both = openJob('a+b');
  const afterwards = openJob('b again');
  const failing = lock.runWithKey('a', a.run);
  void lock.runWithKey('b', b.run);
  const shared = lock.runLocked(['a', 'b', 'a'], both.run);
  void lock.runWithKey('b', afterwards.run);
  await settle();
  expect(log).toEqual(['a', 'b']);

  a.fail(new Error('no connection'));
  await expect(failing).rejects.toThrow('no connection');
  await settle();
  expect(log).toEqual(['a', 'b']);

  b.end();
  await settle();
  expect(log).toEqual(['a', 'b', 'a+b']);
  both.end();
  expect(await shared).toBe('a+b');
  await settle();
  expect(log).toEqual(['a', 'b', 'a+b', 'b again']);
});

test('an exclusive job waits for running jobs, skips the waiting ones and holds up later ones', async () => {
  const running = openJob('running');
  const waiting = openJob('waiting');
  const exclusive = openJob('exclusive');
  const later = openJob('later');
  void lock.runWithKey('a', running.run);
  await settle();
  const skipped = lock.runWithKey('a', waiting.run);
  const alone = lock.runExclusive(exclusive.run);
  void lock.runWithKey('b', later.run);
  await settle();
  expect(log).toEqual(['running']);

  running.end();
  expect(await skipped).toBeUndefined();
  await settle();
  expect(log).toEqual(['running', 'exclusive']);

  exclusive.fail(new Error('refused'));
  await expect(alone).rejects.toThrow('refused');
  await settle();
  expect(log).toEqual(['running', 'exclusive', 'later']);
});
