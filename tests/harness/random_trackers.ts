import { todoTrackersKey } from '../../src/events/model/todo_trackers.ts';
import { recordGroupsKey, recordTagsKey } from '../../src/groups/store/entity_group_store.ts';
import { isUnsentItem } from '../../src/trackers/data/missing_items.ts';
import { recordManagerKey } from '../../src/trackers/data/record_manager.ts';
import { TrackerRecord } from '../../src/trackers/data/tracker_record.ts';
import type { CloudDevice } from './cloud_device.ts';
import type { RandomChange, RandomWork } from './random_work.ts';

/** Works on trackers with their records, and on what ticks of todos record. */
export const randomTrackers: RandomWork = {
  changes: changesOfTrackers,
  shownOn: trackersOn,
  files: ['records.db'],
};

/** There are few names, so that several devices make the same trackers. One device cannot read what ends with a 3. */
const names = ['跑步', '喝水', '读书', '体重3'];
const days = [1, 2, 3];

/** What a user may do with trackers now. `value` is written into a new record. */
function changesOfTrackers(
  { services }: CloudDevice,
  value: string,
  pick: <T>(choices: readonly T[]) => T | undefined,
): readonly RandomChange[] {
  const trackers = services.get(recordManagerKey);
  const ticks = services.get(todoTrackersKey);
  const name = pick(names) ?? '';
  const day = pick(days) ?? 1;
  const record = pick(trackers.records);
  const item = pick(trackers.categories);
  const group = pick(services.get(recordGroupsKey).groups);
  const time = { year: 2025, month: 6, day };
  const tick = { todo_occurrence_key: `todo:s:2025060${day}`, todo_auto_check_in: 1, name, ...time };
  const add = {
    text: `records ${value} in ${name}`,
    run: () => trackers.createRecord(new TrackerRecord({ name, desc: value, ...time })),
    created: value,
  };
  const changes: RandomChange[] = [
    ...[add, add, add],
    { text: `ticks day ${day} for ${name}`, run: () => ticks.applyTodoTrackingRecord(tick) },
    {
      text: `takes the tick of day ${day} back`,
      run: () => ticks.applyTodoTrackingRecord({ ...tick, is_deleted: 1 }),
    },
    {
      text: `adds the group ${value}`,
      run: () => services.get(recordGroupsKey).createGroup(value, 0xff2196f3),
    },
  ];
  if (record) {
    const { id, desc } = record;
    const change = (text: string, changed: Partial<TrackerRecord>) => ({
      text: `changes ${text} of ${id} ${desc}`,
      run: () => trackers.updateRecord(id, stored => stored.copyWith(changed)),
    });
    changes.push(
      change(`the value to ${value}`, { value }),
      change(`the category to ${value}`, { type: value }),
      change(`the day to ${day}`, { day }),
      change(`the tracker to ${name}`, { name }),
      { text: `deletes ${id} ${desc}`, run: () => trackers.deleteRecord(id), deleted: desc },
    );
  }
  if (item) {
    const change = (text: string, changed: Partial<typeof item>) => ({
      text: `changes ${text} of ${item.name}`,
      run: () => trackers.changeKnownCategory(item.name, stored => stored.copyWith(changed)),
    });
    changes.push(
      change('the star', { isStar: !item.isStar }),
      change('the lock', { isLock: !item.isLock }),
      change('the mode', { isCheckIn: !item.isCheckIn }),
      change('the look', { iconCodePoint: 1 + value.length, colorValue: value.charCodeAt(1) }),
      { text: `tags ${item.name} with ${name}`, run: () => trackers.setCategoryTag(item.name, name) },
      {
        text: `deletes ${item.name}`,
        run: () => trackers.deleteItem(item.name),
        deleted: trackers.recordsOfName(item.name).map(({ desc }) => desc),
      },
    );
    if (group) {
      changes.push({
        text: `moves ${item.name} to ${group.name}`,
        run: () => trackers.moveCategoriesToGroup([item.name], group.uuid),
      });
    }
  }
  return changes;
}

/** All trackers as they are shown, and all records. */
function trackersOn({ services }: CloudDevice): readonly string[] {
  const trackers = services.get(recordManagerKey);
  const groups = services.get(recordGroupsKey);
  return [
    ...trackers.categories.map(item => {
      const { name, isStar, isLock, isCheckIn, iconCodePoint, colorValue, groupUuid } = item;
      const group = groups.findGroup(groups.nearestLiveGroup(groupUuid))?.name;
      const marks = [isStar, isLock, isCheckIn, iconCodePoint, colorValue, group, trackers.tagNameOf(item)];
      return `tracker ${name}: ${marks.join(' ')} ${isUnsentItem(item) ? 'unsent' : ''}`;
    }),
    ...trackers.records.map(
      ({ desc, name, type, value, day, todoOccurrenceKey, remoteId, needsCloudSync }) =>
        `record ${desc}: ${[remoteId, name, type, value, day, todoOccurrenceKey, needsCloudSync].join(' ')}`,
    ),
    `tags ${services.get(recordTagsKey).groups.map(({ name }) => name)}`,
  ];
}
