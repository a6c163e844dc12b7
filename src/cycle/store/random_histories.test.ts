/*
 * Plays 500 histories one after another, each from its own seed, and expects no faults from them.
 */
import { expect, test } from 'vitest';
import { faultsOfHistory } from './fixtures/random_history.ts';

test('500 histories: no answer is lost, no two periods overlap, and all places say the same of a day', async () => {
  // The message names the seed, with which a failing history can be played again.
  for (let seed = 0; seed < 500; seed++) expect(await faultsOfHistory(seed), `history ${seed}`).toEqual([]);
});
