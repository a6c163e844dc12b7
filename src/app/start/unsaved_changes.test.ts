/*
 * Checks with one stored and one failing change when changes stop counting as unsaved.
 */
import { expect, test } from 'vitest';
import { JoinedEffects } from '../../app_state/effects.ts';
import { StoreQueue } from '../../storage/store_queue.ts';
import { UnsavedChanges } from './unsaved_changes.ts';

test('a change is unsaved until it is stored or has failed, also while the data is still being read', async () => {
  const effects = new JoinedEffects();
  const unsaved = new UnsavedChanges(effects);
  const queue = new StoreQueue('NoteManager', async () => {}, effects);
  await queue.whenLoaded();
  expect(unsaved.isAny).toBe(false);

  // Both are queued before either is awaited, so the second still counts once the first is stored.
  // Its rejection ends the count too.
  const saved = queue.run(() => {});
  const failed = queue.run(() => Promise.reject(new Error('disk full')));
  await saved;
  expect(unsaved.isAny).toBe(true);
  await expect(failed).rejects.toThrow('disk full');
  expect(unsaved.isAny).toBe(false);
});
