import type { RecordChange } from '../../app_state/effects.ts';
import type { UsageEvents } from '../../app_state/usage_events.ts';
import type { DaySpan } from '../../storage/day_changes.ts';
import type { CategoryChange, TrackerRecordChange } from './record_edit.ts';
import type { RecordIndex } from './record_index.ts';
import type { TrackerRecord } from './tracker_record.ts';

/** What the cloud knows leaves a row behind, until it has been told. */
export function deletionsToTell(
  changes: readonly TrackerRecordChange[],
  now: number,
): readonly TrackerRecord[] {
  return changes.flatMap(({ before, after, sync }) =>
    before?.remoteId && !after && sync
      ? before.copyWith({ isDeleted: true, needsCloudSync: true, updatedAt: now })
      : [],
  );
}

/** The days on which the calendar showed one of the records, or shows it now. */
export function daysOfRecords(changes: readonly TrackerRecordChange[]): readonly DaySpan[] {
  const days = changes.flatMap(({ before, after }) =>
    [before, after].flatMap(record => (record?.hasDay ? record.epochDay : [])),
  );
  return [...new Set(days)].map(day => ({ first: day, last: day }));
}

/** The calendar draws records as their items look. */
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

export function queuedRecords(changes: readonly TrackerRecordChange[]): readonly RecordChange[] {
  return changes.flatMap(({ before, after, sync }): RecordChange[] => {
    const record = after ?? before;
    if (!record || !sync) return [];
    if (!after) return [{ kind: 'record', operation: 'delete', record }];
    return [{ kind: 'record', operation: before ? 'update' : 'create', record }];
  });
}

export function queuedCategories(changes: readonly CategoryChange[]): readonly RecordChange[] {
  return changes.flatMap(({ before, after, sync }): RecordChange[] => {
    if (!sync) return [];
    if (after.length === 0) {
      return before.map(record => ({ kind: 'recordCategory', operation: 'delete', record }));
    }
    return after.map(record => ({ kind: 'recordCategory', operation: 'update', record }));
  });
}

/** Many new records at once are one creation. */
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
