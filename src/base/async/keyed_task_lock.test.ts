import { expect, test } from 'vitest';
import { KeyedTaskLock } from './keyed_task_lock.ts';

/** A job that runs until it is told to end. */
function openJob(name: string, log: string[]) {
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
  const lock = new KeyedTaskLock();
  const log: string[] = [];
  const [first, second, other] = [openJob('a', log), openJob('a again', log), openJob('b', log)];
  const failing = lock.runWithKey('a', first.run);
  const waiting = lock.runWithKey('a', second.run);
  void lock.runWithKey('b', other.run);
  await settle();
  expect(log).toEqual(['a', 'b']);

  first.fail(new Error('no connection'));
  await expect(failing).rejects.toThrow('no connection');
  await settle();
  expect(log).toEqual(['a', 'b', 'a again']);
  second.end();
  expect(await waiting).toBe('a again');
});
