/*
 * Tests that `JoinedEffects` reaches whoever has joined at the time of a call, whatever another
 * one does.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { JoinedEffects } from './effects.ts';

afterEach(() => vi.restoreAllMocks());

test('whoever joins after the stores is called, and one that fails costs the others nothing', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const effects = new JoinedEffects();
  const told: string[] = [];
  effects.join({
    planReminders() {
      throw new Error('no such item');
    },
  });
  // Joined second, so it hears of 'meeting' only because `tellAll` catches the error of the first.
  const leave = effects.join({ planReminders: (_, ids) => told.push(...ids) });
  effects.planReminders('event', ['meeting']);
  leave();
  effects.planReminders('event', ['lunch']);
  expect(told).toEqual(['meeting']);

  // `queue` catches nothing, so the failure reaches the caller.
  effects.join({ queue: () => Promise.reject(new Error('disk full')) });
  await expect(effects.queue([])).rejects.toThrow('disk full');
});
