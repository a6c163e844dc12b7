/*
 * Runs one calendar per row through both cloud rules and compares the two answers together. The
 * same id comes with an empty cloud id both as 'pending' and as 'synced', since that second pair
 * marks a calendar that is on this device only. A default starter in that state still syncs and
 * must be sent first, while a special one is left out.
 */
import { expect, test } from 'vitest';
import type { SyncStatus } from '../../app_state/enumerations.ts';
import { CalendarCategory } from './calendar_category.ts';
import { isCloudSyncableCategory, isMissingInCloud } from './cloud_categories.ts';

// Account, id, cloud id, status; then whether the events of the calendar go to the cloud, and whether the calendar must
// go there before.
test.each<[string, string, string, SyncStatus, boolean, boolean]>([
  ['default_account', 'default_category_none', '', 'pending', true, false],
  ['default_account', 'default_category_none', '', 'synced', true, true],
  ['default_account', 'default_category_work', '7', 'synced', true, false],
  ['default_account', 'x', '', 'pending', true, true],
  ['default_account', 'x', '7', 'synced', true, false],
  ['special_account', 'default_category_birthday', '', 'pending', true, false],
  ['special_account', 'default_category_birthday', '', 'synced', false, false],
  ['special_account', 'default_category_holiday', '7', 'synced', false, false],
  ['google', 'x', '7', 'synced', false, false],
])('%s, %s with cloud id "%s", %s', (accountId, id, remoteId, syncStatus, isSyncable, isMissing) => {
  const category = new CalendarCategory({ accountId, id, name: '', remoteId, syncStatus });
  // For 'x' the cloud id decides the second answer: '7' is a positive integer, so nothing is
  // missing, but '' is.
  expect([isCloudSyncableCategory(category), isMissingInCloud(category)]).toEqual([isSyncable, isMissing]);
});
