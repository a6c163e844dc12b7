/*
 * Covers how deletion marks are stored per user and found again. The first test walks one store
 * through several sign-ins, so its steps depend on their order; the second checks how the stored
 * user info becomes a scope.
 */
import { expect, test } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { CalendarCategory } from './calendar_category.ts';
import { currentUserStorageScope, DeletedCategories } from './deleted_categories.ts';

const work = new CalendarCategory({
  id: 'default_category_work',
  name: '客户',
  accountId: 'default_account',
});
const travel = new CalendarCategory({ id: 'x', name: '旅行', remoteId: '9', accountId: 'default_account' });

test('a deleted calendar is known by its cloud id or as a starter, to whoever deleted it', async () => {
  await using device = await createTestDevice();
  const deleted = new DeletedCategories(device.preferences);
  const signIn = (id: number) => device.preferences.write({ auth_user_info: JSON.stringify({ id }) });
  const known = () => [work, travel].map(category => deleted.isRememberedDeletedCategory(category));

  // Nobody is signed in yet, so this cloud id is stored without a user and counts for everyone.
  await deleted.rememberDeletedCategory(travel);
  await signIn(42);
  // Both changes start at once; each reads the lists only in its turn of the queue, so neither
  // overwrites the other.
  await Promise.all([deleted.rememberDeletedCategory(work), deleted.rememberDeletedCategory(travel)]);
  expect(known()).toEqual([true, true]);
  // 'x' is no starter, so without its cloud id nothing identifies it.
  expect(deleted.isRememberedDeletedCategory(travel, { matchRemoteId: false })).toBe(false);
  expect(deleted.isRememberedDeletedCategory(travel.copyWith({ remoteId: '' }))).toBe(false);
  expect(deleted.isRememberedDeletedCategory(travel.copyWith({ accountId: 'nas' }))).toBe(false);
  await signIn(43);
  // The starter was marked under user:42 only.
  expect(known()).toEqual([false, true]);

  await signIn(42);
  // Removes the mark of user 42 and the one without a user.
  await deleted.clearCategoryDeletionMarks(travel);
  expect(known()).toEqual([true, false]);
});

test.each([
  ['{"id":42}', 'user:42'],
  ['{"id":"42"}', 'user:42'],
  ['{"id":0}', null],
  ['{"id":"x"}', null],
  ['[42]', null],
  ['', null],
])('%s is the user %s', async (stored, scope) => {
  await using device = await createTestDevice();
  await device.preferences.write({ auth_user_info: stored });
  expect(currentUserStorageScope(device.preferences)).toBe(scope);
});
