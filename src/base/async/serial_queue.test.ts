import { expect, test } from 'vitest';
import { SerialQueue } from './serial_queue.ts';

test('jobs run one after the other, and a failure reaches its caller alone', async () => {
  const queue = new SerialQueue();
  const log: string[] = [];
  const job = (name: string) => async () => {
    log.push(`${name} starts`);
    await Promise.resolve();
    log.push(`${name} ends`);
    return name;
  };
  const first = queue.run(job('first'));
  const failing = queue.run(() => {
    throw new Error('disk full');
  });
  const last = queue.run(job('last'));

  await expect(failing).rejects.toThrow('disk full');
  expect(await Promise.all([first, last])).toEqual(['first', 'last']);
  expect(log).toEqual(['first starts', 'first ends', 'last starts', 'last ends']);
});
