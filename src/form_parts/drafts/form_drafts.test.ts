/*
 * Checks that drafts survive a failed write and that their number is limited. A second store on
 * the same preferences shows what was really written.
 */
import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { FormDrafts } from './form_drafts.ts';

test('a draft that could not be written stays, and goes with the next one', async () => {
  await using device = await createTestDevice();
  vi.spyOn(console, 'error').mockReturnValue();
  vi.spyOn(device.preferences, 'write').mockRejectedValueOnce(new Error('disk full'));
  const drafts = new FormDrafts(device.preferences, device.clock);
  drafts.keep('event', { title: '体检' });
  await drafts.finishWrites();
  // A draft leaves memory only after a successful write, so it can still be read here.
  expect([drafts.read('event'), drafts.wouldBeLost]).toEqual([{ title: '体检' }, true]);

  drafts.keep('todo', { title: '买菜' });
  await drafts.finishWrites();
  expect(drafts.wouldBeLost).toBe(false);
  const reopened = new FormDrafts(device.preferences, device.clock);
  expect([reopened.read('event'), reopened.read('todo')]).toEqual([{ title: '体检' }, { title: '买菜' }]);
});

test('those left longest ago make room', async () => {
  await using device = await createTestDevice();
  const drafts = new FormDrafts(device.preferences, device.clock);
  for (let id = 0; id < 30; id++) drafts.keep(`event:${id}`, { title: '改' });
  await drafts.finishWrites();
  // Of 30 drafts the last 20 stay, ids 10 to 29, so 9 is the newest one dropped. Before the write
  // finished, memory would still have returned it.
  expect([drafts.read('event:9'), drafts.read('event:10')]).toEqual([null, { title: '改' }]);
});
