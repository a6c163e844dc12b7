import type { RecordChange } from '../../app_state/effects.ts';
import type { UsageEvents } from '../../app_state/usage_events.ts';
import type { DaySpan } from '../../storage/day_changes.ts';
import { changesToTell, type ItemChange } from '../../storage/item_edit.ts';
import type { RecordCategory } from './record_category.ts';
import type { CategoryChange, RecordEdit, TrackerRecordChange } from './record_edit.ts';
import type { RecordIndex } from './record_index.ts';

/** The days on which the calendar showed one of the records, or shows it now. */
export function daysOfRecords(changes: readonly TrackerRecordChange[]): readonly DaySpan[] {
  const days = changes.flatMap(({ before, after }) =>
    [before, after].flatMap(record => (record?.hasDay ? record.epochDay : [])),
  );
  return [...new Set(days)].map(day => ({ first: day, last: day }));
}

/** The days on which records have to be drawn anew: the calendar draws them as their items look. */
export function daysOfLooks(changes: readonly CategoryChange[], index: RecordIndex): readonly DaySpan[] {
  return changes.flatMap(({ before, after }) => {
    const looks = [before, after].map(items =>
      items.map(({ iconCodePoint, colorValue, isLock }) => [iconCodePoint, colorValue, isLock]),
    );
    const records = index.recordsOfName(after[0]?.name ?? '').filter(record => record.hasDay);
    const [newest, oldest] = [records[0], records.at(-1)];
    if (!newest || !oldest || String(looks[0]) === String(looks[1])) return [];
    return { first: oldest.epochDay, last: newest.epochDay };
  });
}

/** The changes that the cloud has to hear of. An item goes before its records, and is deleted after them. */
export function recordsToTell({ changes, categoryChanges }: RecordEdit): readonly RecordChange[] {
  const items = changesToTell('recordCategory', categoryChanges.flatMap(itemChangesOf));
  const isDeleted = ({ operation }: RecordChange) => operation === 'delete';
  return [
    ...items.filter(change => !isDeleted(change)),
    ...changesToTell('record', changes),
    ...items.filter(isDeleted),
  ];
}

/** The change of each stored item by itself. Its id is its name, by which the cloud knows it. */
function itemChangesOf({ before, after, sync }: CategoryChange): readonly ItemChange<RecordCategory>[] {
  const find = (items: readonly RecordCategory[], id: string) =>
    items.find(({ name }) => name === id) ?? null;
  const names = new Set([...before, ...after].map(({ name }) => name));
  return [...names].map(id => ({ id, before: find(before, id), after: find(after, id), sync }));
}

/** Counts what the user does with records. Many new ones at once are one creation. */
export function recordUsage(usage: UsageEvents, changes: readonly TrackerRecordChange[]): void {
  const sent = changes.filter(({ sync }) => sync);
  if (sent.some(({ before }) => !before)) usage.record('create_record');
  for (const { before, after } of sent) {
    const record = after ?? before;
    if (!before || !record) continue;
    const has = { has_type: isFilled(record.type), has_unit: isFilled(record.unit) };
    if (after) {
      const parameters = { ...has, has_value: isFilled(record.value) };
      usage.record('client_action', { action: 'action_record_update', ...parameters });
    } else {
      usage.record('delete_record');
      usage.record('client_action', { action: 'action_record_delete', ...has });
    }
  }
}

function isFilled(text: string): string {
  return String(text.trim() !== '');
}
