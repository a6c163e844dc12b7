/*
 * Checks against a store on a test device that a reordered group returns to its place through the
 * action of the toast, and that a drop without effect offers no such action.
 */
import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { noteGroupsKey } from '../store/entity_group_store.ts';
import { reorderGroups } from './reorder_groups.ts';

test('wherever a group was dropped, it is back in its place when that is taken back', async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  await using device = await createTestDevice();
  const services = await startServices(device);
  const groups = services.get(noteGroupsKey);
  for (const name of ['甲', '乙', '丙']) await groups.createGroup(name, 0xff2196f3);
  const order = () => groups.groupsInTreeOrder.map(({ name }) => name).join('');
  const first = order();
  const { toast } = services.get(toastCenterKey);
  // Gaps run from 0 before the first group to 3 after the last, so [0, 2] drops the first group
  // between the other two.
  for (const [from, gap] of [
    [0, 2],
    [0, 3],
    [1, 0],
    [1, 3],
    [2, 0],
  ] as const) {
    await reorderGroups(services, groups, from, gap);
    expect(order()).not.toBe(first);
    toast.value?.action?.run();
    // The action is started without being awaited, so the order is polled until it is back.
    await vi.waitFor(() => expect(order()).toBe(first));
  }
  toast.clear();
  // Gap 2 directly follows place 1, so nothing moves. The toast was cleared before, or an old one
  // could still be there.
  await reorderGroups(services, groups, 1, 2);
  expect(toast.value).toBeNull();
});
