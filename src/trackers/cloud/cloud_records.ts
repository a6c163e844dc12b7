import { isJsonObject } from '../../base/text/json_object.ts';
import type { CloudKind, PulledRow } from '../../cloud/cloud_kind.ts';
import { isEarlierCopy, mergeFields } from '../../cloud/pull/apply_rows.ts';
import { KeptRow } from '../../cloud/pull/kept_rows.ts';
import type { SyncedKind } from '../../cloud/synced_kind.ts';
import { isLeft } from '../data/missing_items.ts';
import type { RecordManager } from '../data/record_manager.ts';
import type { TrackerRecord } from '../data/tracker_record.ts';
import { recordFromCloud, recordToCloud } from './record_form.ts';

export function cloudRecords(
  trackers: RecordManager,
  synced: SyncedKind<TrackerRecord>,
): CloudKind<TrackerRecord> {
  const kind: CloudKind<TrackerRecord> = {
    entityType: 'record',
    label: '记录',
    after: ['recordCategory'],
    // These fields come from one device: a mixture of two days would be a third one, and 121 斤 are no 121 kg.
    together: [
      ['year', 'month', 'day', 'hour', 'minute'],
      ['name', 'type', 'value', 'unit'],
    ],
    toPushItem: record => ({ clientId: record.id, data: recordToCloud(record) }),
    withRemoteId: (record, remoteId) => record.copyWith({ remoteId }),
    /**
     * Takes over what another device has made, if it has ticked the same day of the todo: that is the record of both.
     */
    withAnswer(record, { linked_record_rows: rows }) {
      const linked = isJsonObject(rows) ? rows[record.id] : null;
      const isLinked = isJsonObject(linked) && String(linked.id) === record.remoteId && !linked.is_delete;
      return isLinked ? recordFromCloud(new KeptRow(linked).read(), record) : record;
    },
    fromRow: recordFromCloud,
    change: work =>
      trackers.change(edit =>
        work({
          find(row) {
            const { id, data } = row;
            const stored = trackers.findByRemoteId(id);
            if (stored) return edit.findRecord(stored.id);
            const copy = edit.findRecord(row.clientId);
            if (copy && isCopyOf(copy, row)) return copy;
            const key = isJsonObject(data) ? data.todo_occurrence_key : '';
            const ticked = key ? trackers.findRecordOfOccurrence(String(key)) : null;
            const own = ticked && edit.findRecord(ticked.id);
            return own?.remoteId === '' ? own : null;
          },
          put(record, present, isUnsent) {
            // The row is known already, and what was sent since is newer.
            const isKnown = !isUnsent && record.serverRevision <= (present?.serverRevision || -1);
            if (!isKnown) edit.takeRecord(record.copyWith({ needsCloudSync: isUnsent }));
          },
          remove: (_, present) => present && edit.deleteRecord(present.id, { sync: false }),
        }),
      ),
    merge({ mine, theirs, previous }) {
      // A record that was deleted elsewhere comes back, unless it went with its item.
      if (!theirs) return trackers.storedCategories(mine.name).some(isLeft) ? null : mine;
      if (mine.remoteId === '' && (mine.todoOccurrenceKey || isEarlierCopy(mine, theirs, ''))) return theirs;
      return mergeFields(kind, synced, { mine, theirs, previous });
    },
  };
  return kind;
}

/**
 * Whether the row is this record, which was never sent from here. That happens only in a copied data folder, where it
 * also belongs to the same minute: elsewhere each device numbers its records by itself.
 */
function isCopyOf(record: TrackerRecord, row: PulledRow): boolean {
  const { remoteId, hour, minute } = record;
  if (remoteId !== '' || (hour === 0 && minute === 0) || !isJsonObject(row.data)) return false;
  const theirs = recordFromCloud(row, null);
  return (['name', 'year', 'month', 'day', 'hour', 'minute'] as const).every(
    name => record[name] === theirs[name],
  );
}
