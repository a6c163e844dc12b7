import { afterEach, expect, test, vi } from 'vitest';
import { ChangeNotifier, RevisionCounter, ValueNotifier } from './change_notifier.ts';

afterEach(() => vi.restoreAllMocks());

test('listeners hear until they cancel, also when another one fails or cancels them meanwhile', () => {
  const logged = vi.spyOn(console, 'error').mockReturnValue();
  const notifier = new ChangeNotifier();
  const heard: string[] = [];
  const cancelFirst = notifier.listen(() => {
    heard.push('first');
    cancelSecond();
    throw new Error('broken view');
  });
  const cancelSecond = notifier.listen(() => heard.push('second'));
  const cancelThird = notifier.listen(() => heard.push('third'));
  notifier.notify();
  expect(heard).toEqual(['first', 'third']);
  expect(logged).toHaveBeenCalledOnce();

  cancelFirst();
  cancelThird();
  expect(notifier.hasListeners).toBe(false);
});

test('a value tells only when it becomes another one', () => {
  const name = new ValueNotifier('a');
  const revision = new RevisionCounter();
  const heard: unknown[] = [];
  name.listen(() => heard.push(name.value));
  revision.listen(() => heard.push(revision.value));
  name.value = 'a';
  name.value = 'b';
  revision.increment();
  expect(heard).toEqual(['b', 1]);
});
