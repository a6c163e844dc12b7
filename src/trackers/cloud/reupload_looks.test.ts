/*
 * Checks that the one-time upload of tracker looks picks the right items and runs once.
 */
import { expect, test } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { openTrackers } from '../data/fixtures/test_trackers.ts';
import { RecordCategory } from '../data/record_category.ts';
import { reuploadTrackerCategoryLooks } from './reupload_looks.ts';

test('what the cloud may lack icon and colour of is sent once', async () => {
  await using device = await createTestDevice();
  const { trackers, log } = await openTrackers(device);
  const sent = { remoteId: '7', updatedAt: 5, syncedAt: 5 };
  await trackers.change(edit => {
    edit.putCategory(new RecordCategory({ ...sent, name: '跑步', colorValue: 1 }));
    edit.putCategory(new RecordCategory({ ...sent, name: '喝水' }));
    edit.putCategory(new RecordCategory({ name: '早睡', iconCodePoint: 1 }));
  });
  for (const _ of ['first', 'later']) await reuploadTrackerCategoryLooks(device, trackers);
  // Only the first item is queued: the second has neither icon nor colour, the third was never
  // synced. The later round adds nothing, since the first has set the done mark.
  expect(log).toEqual(['queue recordCategory update 跑步']);
});
