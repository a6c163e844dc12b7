/*
 * Lets two devices change groups and tags against one service, and checks that both end up with
 * the same. Devices and service are started once and shared by all tests, so groups of earlier
 * tests are still there; the tests look for their own by name or uuid. A fault lasts until the
 * function that service.fault returned is called, and settle comes before the devices are
 * compared.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { CloudDevice } from '../../../tests/harness/cloud_device.ts';
import { type PairKind, tryPairs, workApart } from '../../../tests/harness/pairs.ts';
import { startTwoDevices } from '../../../tests/harness/two_devices.ts';
import { syncOverviewKey } from '../../cloud/unsent/sync_overview.ts';
import { noteGroupsKey, recordGroupsKey, recordTagsKey } from '../store/entity_group_store.ts';

const [blue, red] = [0xff2196f3, 0xfff44336];

const devices = await startTwoDevices();
const { service, a, b, settle } = devices;
// The console is silent about requests that fail while the service is out of reach.
beforeEach(() => void vi.spyOn(console, 'error').mockReturnValue());

/**
 * Looks the store up at each use, so that no test holds on to one from before a.kill().
 */
const groupsOf = ({ services }: CloudDevice) => services.get(noteGroupsKey);

test.each([noteGroupsKey, recordGroupsKey, recordTagsKey])('%o: both devices have the same', async key => {
  const [here, there] = [a, b].map(({ services }) => services.get(key));
  if (!here || !there) throw new Error();
  const [work = '', home = ''] = [await here.createGroup('工作', blue), await there.createGroup('家', blue)];
  // The default group gets its name on one device and its color on the other; neither change may
  // overwrite the other.
  await here.editDefaultGroup('其他');
  await there.editDefaultGroup(undefined, red);
  await settle();
  // Each device changes what the other leaves alone in the same group.
  await here.editGroup(work, '项目');
  await there.editGroup(work, undefined, red);
  await there.moveGroup(home, -1);
  await settle();
  for (const groups of [here, there]) {
    expect(groups.groups.map(({ name }) => name)).toEqual(['家', '项目']);
    // An empty set of dirty fields shows that no change is still waiting to be sent.
    expect(groups.findGroup(work)).toMatchObject({ color: red, dirtyFields: new Set() });
    expect([groups.defaultGroupName, groups.defaultGroupColor]).toEqual(['其他', red]);
  }
  // The deletion has to win over the move made elsewhere: merge gives null once the cloud's side
  // is gone. The group can still be found afterwards, as a deleted one.
  await here.deleteGroup(work);
  await there.moveGroup(work, -1);
  await settle();
  expect([here, there].map(groups => groups.findGroup(work)?.isDeleted)).toEqual([true, true]);
});

test.each([0, 1])('of two orders of the groups the one that was sent last holds (%i)', async turn => {
  // The turn is part of the names, so that the second run does not take up the groups that the
  // first has left.
  const names = ['一', '二', '三', '四'].map(name => `${name}${turn}`);
  const shown = (device: CloudDevice) =>
    groupsOf(device).groups.flatMap(({ name }) => (names.includes(name) ? name : []));
  for (const name of names) await groupsOf(a).createGroup(name, blue);
  await settle();
  const orders: string[][] = [];
  // The device named last is the one whose order should hold. Orders are noted for a first and b
  // second, so orders[turn] is a's in turn 0 and b's in turn 1.
  await workApart(devices, turn === 0 ? [b, a] : [a, b], async () => {
    for (const [device, from, gap] of [
      [a, 3, 0],
      [b, 0, 2],
    ] as const) {
      const groups = groupsOf(device).groups.map(({ uuid }) => uuid);
      // Counts from the first of the four new groups, which stand at the end: with six groups in
      // all it is 2, and from 3 means index 5.
      const first = groups.length - names.length;
      await groupsOf(device).reorderGroupByDrop(groups, first + from, first + gap);
      orders.push(shown(device));
    }
  });
  expect([a, b].map(shown)).toEqual([orders[turn], orders[turn]]);
});

test('a service that keeps no groups leaves them here until it does', async () => {
  const end = service.fault('old_service');
  await a.kill();
  await a.catchUp();
  const uuid = await groupsOf(a).createGroup('旅行', blue);
  await a.catchUp();
  const waiting = a.queue.waiting.map(({ errorMessage }) => errorMessage);
  // This is the refusal that toPushItem throws while groupsSupported is false; the change stays in
  // the queue with it.
  expect(waiting).toEqual(['服务器暂未确认支持目录及颜色，整理结果已保留在本机']);
  end();
  await settle();
  expect(groupsOf(b).findGroup(uuid)?.name).toBe('旅行');
});

test('a group that was damaged on its way keeps back no other, in neither direction, and comes again', async () => {
  const [odd, fine] = [await groupsOf(a).createGroup('坏', blue), await groupsOf(a).createGroup('好', blue)];
  await a.catchUp();
  // Only one row is spoiled, once, so the other group has to get through in the same pull.
  const end = service.fault('bad_row', { kind: 14, times: 1 });
  await b.catchUp();
  end();
  // Made after the bad row was met: b must still be able to send its own changes.
  const later = await groupsOf(b).createGroup('新', blue);
  await settle();
  expect([odd, fine].map(uuid => groupsOf(b).findGroup(uuid)?.name)).toEqual(['坏', '好']);
  expect(groupsOf(a).findGroup(later)?.name).toBe('新');
  await groupsOf(a).editGroup(odd, '修好');
  await settle();
  expect(groupsOf(b).findGroup(odd)?.name).toBe('修好');
});

test('a deleted group comes back where the user does not want the deletion to be sent', async () => {
  const uuid = await groupsOf(a).createGroup('留着', blue);
  await settle();
  const end = service.fault('unreachable');
  await groupsOf(a).deleteGroup(uuid);
  const overview = a.services.get(syncOverviewKey);
  // Taking the waiting entries out withdraws the deletion before the service can be reached again.
  for (const entry of overview.entries) await overview.remove(entry);
  end();
  await settle();
  // Expects false and not merely a missing mark: a group that was not found would give undefined
  // and fail.
  for (const device of [a, b]) expect(groupsOf(device).findGroup(uuid)?.isDeleted).toBe(false);
});

test('changes made apart: a group is as somebody has left it', async () => {
  const uuids = new Map<string, string>();
  // Both devices address a group by its uuid, since the edits change its name.
  const uuidOf = (name: string) => uuids.get(name) ?? '';
  const kind: PairKind = {
    make: async (device, name) => uuids.set(name, await groupsOf(device).createGroup(name, blue)),
    read(device, name) {
      const group = groupsOf(device).findGroup(uuidOf(name));
      return group?.isDeleted === false ? { name: group.name, color: group.color } : null;
    },
    edits: {
      name: (device, name, who) => groupsOf(device).editGroup(uuidOf(name), `${name}${who}`),
      // Adding who gives each device a color of its own, so that the result tells whose edit has
      // held.
      color: (device, name, who) => groupsOf(device).editGroup(uuidOf(name), undefined, red + who),
      order: (device, name, who) => groupsOf(device).moveGroup(uuidOf(name), who === 0 ? 1 : -1),
      deletion: (device, name) => groupsOf(device).deleteGroup(uuidOf(name)),
    },
    light: ['name', 'color', 'order'],
    quick: ['name', 'deletion'],
  };
  expect(await tryPairs(kind, devices)).toEqual([]);
});
