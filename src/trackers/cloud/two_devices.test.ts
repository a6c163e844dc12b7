/*
 * Plays out what becomes of trackers and their records when two devices change them apart and then
 * sync through a test service. A typical test makes something on one or both devices, lets them
 * settle, changes it on either side and compares what both hold afterwards. Rows of other app
 * versions are imitated by reading the rows of the service and pushing altered copies. The last
 * two tests hand whole sets of edits to tryPairs and expect it to report nothing.
 */
import { expect, test, vi } from 'vitest';
import { CloudDevice } from '../../../tests/harness/cloud_device.ts';
import { type PairKind, tryPairs } from '../../../tests/harness/pairs.ts';
import { anna, startTwoDevices } from '../../../tests/harness/two_devices.ts';
import { syncDataTypeCodes } from '../../app_state/enumerations.ts';
import type { Changes } from '../../base/record/record_fields.ts';
import type { SyncedKind } from '../../cloud/synced_kind.ts';
import { todoTrackersKey } from '../../events/model/todo_trackers.ts';
import { recordGroupsKey } from '../../groups/store/entity_group_store.ts';
import type { RecordCategoryFields } from '../data/record_category.ts';
import { recordManagerKey } from '../data/record_manager.ts';
import { TrackerRecord, type TrackerRecordFields } from '../data/tracker_record.ts';

/**
 * Both devices and the service live through the whole file, so what one test leaves behind is
 * there in the next. Tests mostly keep apart by using tracker names of their own.
 */
const devices = await startTwoDevices();
const { service, token, a, b, settle } = devices;

const trackersOf = ({ services }: CloudDevice) => services.get(recordManagerKey);
const record = (name: string, desc = '') => new TrackerRecord({ name, desc, year: 2025, month: 6, day: 1 });
/**
 * Sorted, because the two devices need not hold their records in the same order.
 */
const recordsOn = (device: CloudDevice, name: string) =>
  trackersOf(device)
    .recordsOfName(name)
    .map(({ desc }) => desc)
    .sort();

/** The rows that the service has of a kind. */
async function rowsOf(kind: 'record' | 'record_category') {
  // Asks from server time 0 on, so that all rows come and not just recent ones.
  const answer = await service.ask('GET /sync/batch_pull', { [`${kind}_last_server_time`]: 0 }, token);
  const rows = answer[`${kind}_list`] as { id: number; client_id: string; data: string }[];
  const cursor = answer[`${kind}_last_server_time`];
  return rows.map(row => ({ ...row, data: JSON.parse(row.data), cursor }));
}

/** The rows of the tracker and the record that were changed last. */
async function lastRows(): Promise<readonly [Row, Row]> {
  return [(await rowsOf('record_category')).at(-1) as Row, (await rowsOf('record')).at(-1) as Row];
}

type Row = Awaited<ReturnType<typeof rowsOf>>[number];

/** Sends a row as another version of the app would. */
async function push(kind: 'record' | 'recordCategory', { id, client_id, cursor }: Row, data: object) {
  const address = `POST /sync/push?data_type=${syncDataTypeCodes[kind]}&last_server_time=${cursor}`;
  const item = { id, client_id, is_delete: 0, data: JSON.stringify(data) };
  // A refused push fails here instead of showing up later as a puzzling mismatch.
  expect(await service.ask(address, { data: [item] }, token)).toMatchObject({ errcode: 0 });
}

// Both make it before they have met, so there is no common earlier state to compare with: the
// marks are united, star and lock from a, icon and colour from b.
test('the same tracker made on two devices is one, with the records and marks of both', async () => {
  await trackersOf(a).createRecord(record('跑步', 'a'));
  await trackersOf(a).changeCategory('跑步', item => item.copyWith({ isStar: true, isLock: true }));
  await trackersOf(b).createRecord(record('跑步', 'b'));
  await trackersOf(b).changeCategory('跑步', item => item.copyWith({ iconCodePoint: 7, colorValue: 8 }));
  await settle();
  for (const device of [a, b]) {
    expect(recordsOn(device, '跑步')).toEqual(['a', 'b']);
    const marks = { isStar: true, isLock: true, iconCodePoint: 7, colorValue: 8 };
    expect(trackersOf(device).categoryByName('跑步')).toMatchObject(marks);
  }
});

test('a day of a todo that is ticked on both has one record, also when that was taken back in between', async () => {
  const tick = { todo_occurrence_key: 'todo:s:20250601', todo_auto_check_in: 1, name: '喝水', year: 2025 };
  const apply = (device: CloudDevice, row: object = {}) =>
    device.services.get(todoTrackersKey).applyTodoTrackingRecord({ ...tick, ...row });
  // Neither device knows of the other's tick yet, so two records are made for one occurrence key.
  await Promise.all([apply(a), apply(b)]);
  await settle();
  const remoteIds = () =>
    [a, b].map(device =>
      trackersOf(device)
        .recordsOfName('喝水')
        .map(({ remoteId }) => remoteId),
    );
  const [[first = ''] = []] = remoteIds();
  // One shared remote id means one row in the cloud, where two records that merely look alike
  // would show two.
  expect(remoteIds()).toEqual([[first], [first]]);

  // The deletion is refused at first: when it comes, it must not meet the new record.
  service.fault('refused', { path: '/sync/push', times: 1, errcode: -10 });
  // Untick and tick again: a now has a deletion and a new record under the same occurrence key to
  // send.
  await apply(a, { is_deleted: 1 });
  await apply(a);
  // The clock moves on with each try, so that sending again after the refusal comes due; a remote
  // id that is not empty shows that the new record has arrived.
  await vi.waitFor(() => {
    a.device.clock.advance(500);
    expect(remoteIds()[0]).toEqual([expect.stringMatching(/./)]);
  });
  await settle();
  const [[again = ''] = []] = remoteIds();
  // Two unsent records would also agree, both with an empty id.
  expect(again).not.toBe('');
  expect(remoteIds()).toEqual([[again], [again]]);
});

test('a deleted tracker stays only for what was recorded in it meanwhile, and as it was', async () => {
  const { id } = await trackersOf(b).createRecord(record('日记', 'old'));
  await trackersOf(b).createRecord(record('早睡'));
  await trackersOf(b).changeCategory('日记', item => item.copyWith({ isLock: true, colorValue: 9 }));
  await settle();
  await trackersOf(a).deleteItem('日记');
  await trackersOf(a).deleteItem('早睡');
  // An edit does not save a record whose tracker was deleted: the old one goes, and only the new
  // one keeps the tracker alive.
  await trackersOf(b).updateRecord(id, stored => stored.copyWith({ value: '1' }));
  await trackersOf(b).createRecord(record('日记', 'new'));
  // A changed mark is no record: 早睡 has nothing new recorded in it, so its deletion wins over the
  // star.
  await trackersOf(b).changeCategory('早睡', item => item.copyWith({ isStar: true }));
  for (let round = 0; round < 3; round++) await a.catchUp();
  await settle();
  for (const device of [a, b]) {
    expect(recordsOn(device, '日记')).toEqual(['new']);
    expect(trackersOf(device).categoryByName('日记')).toMatchObject({ isLock: true, colorValue: 9 });
    expect(trackersOf(device).hasRecordsOrCategory('早睡')).toBe(false);
  }
});

test('a tracker that was deleted without knowing of its last record comes back as it was', async () => {
  await trackersOf(b).createRecord(record('散步', 'old'));
  await trackersOf(b).changeCategory('散步', item => item.copyWith({ isStar: true, colorValue: 4 }));
  await settle();
  const { id } = await trackersOf(b).createRecord(record('散步', 'new'));
  await b.queue.persistAndProcess();
  // The record has to be in the cloud before a deletes the tracker; otherwise this would test a
  // record that is sent only after the deletion.
  await vi.waitFor(() => expect(trackersOf(b).findRecordById(id)?.remoteId).not.toBe(''));
  await trackersOf(a).deleteItem('散步');
  for (let round = 0; round < 4; round++) await a.catchUp();
  expect(recordsOn(a, '散步')).toEqual(['new']);
  await settle();
  for (const device of [a, b]) {
    expect(recordsOn(device, '散步')).toEqual(['new']);
    // An item made anew from the name alone would have neither star nor colour.
    const marks = { isStar: true, isLock: false, colorValue: 4 };
    expect(trackersOf(device).categoryByName('散步')).toMatchObject(marks);
  }
});

test('a tracker that another version has renamed keeps what was recorded under its old name', async () => {
  await trackersOf(a).createRecord(record('英语', 'known'));
  await trackersOf(a).changeCategory('英语', item => item.copyWith({ iconCodePoint: 5 }));
  await settle();
  const [item, known] = await lastRows();
  // The id stays and the name changes, which is how a rename reaches the devices: the row is
  // matched by its remote id and found under another name.
  await push('recordCategory', { ...item, client_id: '外语' }, { ...item.data, name: '外语' });
  await push('record', known, { ...known.data, name: '外语' });
  // Recorded under the old name, so that name still needs an item when the rename arrives.
  await trackersOf(b).createRecord(record('英语', 'new'));
  await settle();
  for (const device of [a, b]) {
    expect([recordsOn(device, '外语'), recordsOn(device, '英语')]).toEqual([['known'], ['new']]);
    const looks = ['外语', '英语'].map(name => trackersOf(device).categoryByName(name).iconCodePoint);
    // The old name keeps the look of the renamed item instead of starting blank.
    expect(looks).toEqual([5, 5]);
  }
});

test('what a newer version has written stays in it; a lost look comes back', async () => {
  await trackersOf(a).createRecord(record('体重', '早'));
  await trackersOf(a).changeCategory('体重', item => item.copyWith({ iconCodePoint: 5, colorValue: 6 }));
  await settle();
  const [item, known] = await lastRows();
  // Takes the icon out of the row, as if the sender knew nothing of it.
  const { icon_code_point: icon, ...data } = item.data;
  await push('recordCategory', item, { ...data, goal: 60 });
  await push('record', known, { ...known.data, mood: { face: '🙂' } });
  await settle();
  // b changes both once more, since only what it sends itself shows whether it has kept goal and
  // mood.
  await trackersOf(b).changeCategory('体重', stored => stored.copyWith({ isStar: true }));
  const [{ id = '' } = {}] = trackersOf(b).recordsOfName('体重');
  await trackersOf(b).updateRecord(id, stored => stored.copyWith({ value: '61' }));
  await settle();
  const [sentItem, sentRecord] = await lastRows();
  // Compares the whole row: beside goal, star and time it equals the first one, the icon included.
  expect(sentItem.data).toEqual({ ...item.data, goal: 60, is_star: 1, updated_at: expect.any(Number) });
  expect(sentRecord.data).toMatchObject({ value: '61', mood: { face: '🙂' } });
});

test('a version that knows no groups and tags takes none off', async () => {
  await trackersOf(a).createRecord(record('拉伸'));
  const groupUuid = await a.services.get(recordGroupsKey).createGroup('运动', 0xff2196f3);
  await trackersOf(a).moveCategoriesToGroup(['拉伸'], groupUuid);
  await trackersOf(a).setCategoryTag('拉伸', '早晨');
  await settle();
  const [item] = await lastRows();
  // All five fields go, the times as well: with no time of its own, the row cannot pass for a
  // newer choice of no group or no tag.
  const { group_uuid, group_updated_at, tag, tag_uuid, tag_updated_at, ...data } = item.data;
  await push('recordCategory', item, { ...data, is_star: 1 });
  await settle();
  for (const device of [a, b]) {
    const stored = trackersOf(device).categoryByName('拉伸');
    expect(stored).toMatchObject({ isStar: true, groupUuid });
    expect(trackersOf(device).tagNameOf(stored)).toBe('早晨');
  }
});

test('records whose tracker cannot be read yet do not lie open', async () => {
  await trackersOf(a).createRecord(record('心事', 'x'));
  await trackersOf(a).changeCategory('心事', item => item.copyWith({ isLock: true, colorValue: 3 }));
  await trackersOf(a).createRecord(record('写字', 'y'));
  await settle();
  await using c = await CloudDevice.start(service);
  // Items use their name as client id and records their own id, so this blocks the two trackers
  // and lets their records through.
  c.check = clientId => {
    if (['心事', '写字'].includes(clientId)) throw new Error('未知格式');
  };
  await c.signIn(...anna);
  await c.catchUp();
  expect(recordsOn(c, '心事')).toEqual(['x']);
  const locks = () => ['心事', '写字'].map(name => trackersOf(c).isLocked(name));
  // 写字 was never locked, yet it counts as locked until its item can be read.
  expect(locks()).toEqual([true, true]);
  c.check = () => {};
  await settle(c);
  expect(locks()).toEqual([true, false]);
  expect(trackersOf(c).categoryByName('心事').colorValue).toBe(3);
});

test('trackers leave with the account, with their groups and tags, and are back as they were', async () => {
  await trackersOf(a).createRecord(record('单词', 'sent'));
  const groups = a.services.get(recordGroupsKey);
  const groupUuid = await groups.createGroup('学习', 0xff2196f3);
  await trackersOf(a).moveCategoriesToGroup(['单词'], groupUuid);
  await trackersOf(a).setCategoryTag('单词', '每天');
  await settle();
  // Made after settling, so that a record added since then has to survive the way out and back
  // too.
  await trackersOf(a).createRecord(record('单词', 'own'));
  const types = ['recordGroup', 'recordTag', 'recordCategory', 'record'] as const;
  const kinds = types.flatMap(type => a.queue.kindOf(type) ?? []);
  const stored = () => kinds.map(kind => [...kind.records()].sort(byId(kind)));
  const byId = (kind: SyncedKind) => (one: object, other: object) =>
    kind.idOf(one) < kind.idOf(other) ? -1 : 1;
  const before = stored();
  // Runs backwards, so records leave before their items and items before groups and tags; taking
  // in goes forwards again.
  for (const kind of kinds.toReversed()) await kind.takeOff?.(() => true);
  expect(stored()).toEqual([[], [], [], []]);
  // The place ties each kind to its own list, so kinds must keep the order in which before was
  // read.
  for (const [place, kind] of kinds.entries()) await kind.takeIn?.(before[place] ?? [], new Set());
  expect(stored()).toEqual(before);
});

test('changes made apart: a record measures what somebody has entered, on a day that somebody has chosen', async () => {
  // Found by the start of desc, as the edits change name, value and day but only append to desc.
  // The bar keeps a name from matching a longer one, such as x1 and x12.
  const find = (device: CloudDevice, name: string) =>
    trackersOf(device).records.find(({ desc }) => desc.startsWith(`${name}|`));
  // Wraps a change of one record as an edit. The number who tells the two sides apart: with 0 the
  // value becomes 121, with 1 it becomes 122.
  const save =
    (
      change: (record: TrackerRecord, who: number) => Changes<TrackerRecordFields>,
    ): PairKind['edits'][string] =>
    (device, name, who) =>
      trackersOf(device).updateRecord(find(device, name)?.id ?? '', stored =>
        stored.copyWith(change(stored, who)),
      );
  const kind: PairKind = {
    make: (device, name) =>
      trackersOf(device).createRecord(
        record('腰围', `${name}|`).copyWith({ value: '120', unit: '斤', type: '早', hour: 7, minute: 5 }),
      ),
    read(device, name) {
      const found = find(device, name);
      if (!found) return null;
      const { name: item, type, value, unit, desc, year, month, day, hour, minute } = found;
      return { item, type, value, unit, desc, year, month, day, hour, minute };
    },
    edits: {
      value: save((_, who) => ({ value: `${121 + who}` })),
      unit: save((_, who) => (who === 0 ? { value: '61000', unit: 'g' } : { value: '60', unit: 'kg' })),
      type: save((_, who) => ({ type: `晚${who}` })),
      text: save(({ desc }, who) => ({ desc: `${desc}${who}` })),
      day: save((_, who) => (who === 0 ? { day: 15 } : { month: 7, day: 2 })),
      time: save((_, who) => (who === 0 ? { minute: 40 } : { hour: 8 })),
      item: save((_, who) => ({ name: who === 0 ? '喝水' : '跑步', value: '', unit: '', type: '' })),
      deletion: (device, name) => trackersOf(device).deleteRecord(find(device, name)?.id ?? ''),
    },
    groups: [
      ['year', 'month', 'day', 'hour', 'minute'],
      ['item', 'type', 'value', 'unit'],
    ],
    quick: ['value', 'unit', 'day', 'item'],
  };
  expect(await tryPairs(kind, devices)).toEqual([]);
});

test('changes made apart: each mark of a tracker is as somebody has left it', async () => {
  const groups = a.services.get(recordGroupsKey);
  // Two groups, one for each side, so that moves made apart really differ.
  const groupUuids = [await groups.createGroup('甲', 0xff2196f3), await groups.createGroup('乙', 0xff2196f3)];
  const save =
    (change: (who: number) => Changes<RecordCategoryFields>): PairKind['edits'][string] =>
    (device, name, who) =>
      trackersOf(device).changeKnownCategory(name, item => item.copyWith(change(who)));
  const kind: PairKind = {
    make: (device, name) => trackersOf(device).createRecord(record(name)),
    read(device, name) {
      const trackers = trackersOf(device);
      // A tracker counts as gone only when neither records nor an item are left.
      if (!trackers.hasRecordsOrCategory(name)) return null;
      const item = trackers.categoryByName(name);
      const { groupUuid, isStar, isLock, iconCodePoint, colorValue, isCheckIn, quickCheckInBehavior } = item;
      const marks = { groupUuid, isStar, isLock, iconCodePoint, colorValue, isCheckIn, quickCheckInBehavior };
      return { ...marks, tag: trackers.tagNameOf(item), records: recordsOn(device, name) };
    },
    edits: {
      star: save(() => ({ isStar: true })),
      lock: save(() => ({ isLock: true })),
      icon: save(who => ({ iconCodePoint: 100 + who })),
      color: save(who => ({ colorValue: 0xff000010 + who })),
      mode: save(() => ({ isCheckIn: true })),
      quick: save(who => ({ isCheckIn: true, quickCheckInBehavior: who === 0 ? 'prompt' : 'direct' })),
      tag: (device, name, who) => trackersOf(device).setCategoryTag(name, `标签${who}`),
      group: (device, name, who) => trackersOf(device).moveCategoriesToGroup([name], groupUuids[who] ?? ''),
      record: (device, name, who) => trackersOf(device).createRecord(record(name, `${who}`)),
      deletion: (device, name) => trackersOf(device).deleteItem(name),
    },
    free: ['records'],
    light: ['star', 'lock', 'icon', 'color', 'mode', 'quick', 'tag', 'group'],
    quick: ['tag', 'group', 'deletion'],
  };
  expect(await tryPairs(kind, devices)).toEqual([]);
});
