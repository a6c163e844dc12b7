/*
 * Drives a StoreQueue with a read function whose success the tests control, and checks in what
 * order reads, changes and failure reports happen.
 */
import { expect, test } from 'vitest';
import { SqlError } from '../platform/sqlite.ts';
import { StoreQueue } from './store_queue.ts';

test('changes wait until the data is read, and one that cannot be stored is told to the user', async () => {
  const steps: string[] = [];
  let isLocked = true;
  const read = async () => {
    if (isLocked) throw new SqlError('busy', 'locked');
    steps.push('read');
  };
  const queue = new StoreQueue('NoteManager', read, {
    saving() {},
    writeFailed: (store, { kind }) => steps.push(`${store} ${kind}`),
  });

  await expect(queue.load()).rejects.toThrow('locked');
  await expect(queue.run(() => steps.push('lost'))).rejects.toThrow('locked');
  // load() rejects without a report, so this one comes from run(); 'lost' is missing because
  // ensureLoaded() threw before the change was called.
  expect(steps).toEqual(['NoteManager busy']);

  isLocked = false;
  void queue.run(() => steps.push('saved'));
  await queue.finishWrites();
  expect(steps.slice(1)).toEqual(['read', 'saved']);
  expect(queue.isLoaded).toBe(true);
});

test('after a change that broke off, memory follows what is stored', async () => {
  const stored = ['a'];
  let shown: readonly string[] = [];
  const read = async () => {
    shown = [...stored];
  };
  const queue = new StoreQueue('NoteManager', read, { saving() {}, writeFailed() {} });
  const change = queue.run(() => {
    stored.push('b');
    throw new SqlError('closed', 'The connection broke off');
  });
  await expect(change).rejects.toThrow('broke off');
  // The 'closed' error has already queued another read, so this empty job ends after it and
  // `shown` includes 'b'.
  await queue.finishWrites();
  expect(shown).toEqual(['a', 'b']);
});
