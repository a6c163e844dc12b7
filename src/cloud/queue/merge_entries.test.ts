import { expect, test } from 'vitest';
import type { SyncOperationType } from '../../app_state/enumerations.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { mergeEntries, withoutReturned } from './merge_entries.ts';
import { SyncQueueEntry } from './sync_queue_entry.ts';

type Entry = Partial<SyncQueueEntry> & { readonly operationType: SyncOperationType };

const entryOf = (values: Entry) =>
  new SyncQueueEntry({
    entityType: 'category',
    entityId: 'a',
    createdAt: DateTime.wall(2025, 6, 18, values.id ? 9 : 10),
    ...values,
  });
const failed = { retryCount: 3, errorMessage: 'x', errorCode: 503, nextRetryTime: DateTime.fromInstant(0) };

test.each<[string, waiting: Entry, later: Entry, merged: object]>([
  [
    'a new record that was edited is still new, and is tried at once',
    { operationType: 'create', firstCreate: '1', ...failed },
    { operationType: 'update', previous: 'unsent' },
    { operationType: 'create', firstCreate: '1', previous: null, retryCount: 0, errorMessage: null },
  ],
  [
    'the server is told what differs from what it has',
    { operationType: 'update', remoteId: '17', previous: 'sent' },
    { operationType: 'update', previous: 'unsent' },
    { operationType: 'update', remoteId: '17', previous: 'sent' },
  ],
  [
    'what was deleted and has come back is changed',
    { operationType: 'delete', remoteId: '17', previous: 'sent' },
    { operationType: 'create' },
    { operationType: 'update', remoteId: '17', previous: 'sent', payload: null },
  ],
  [
    'a deletion that no server has to hear of is no part of what comes later',
    { operationType: 'delete' },
    { operationType: 'update', remoteId: '17', previous: 'sent' },
    { operationType: 'update', remoteId: '17', previous: 'sent' },
  ],
  [
    'a record that has learnt its id is there already',
    { operationType: 'create', firstCreate: '1' },
    { operationType: 'update', remoteId: '17' },
    { operationType: 'update', remoteId: '17', firstCreate: null },
  ],
])('%s', (_, waiting, later, merged) => {
  expect(mergeEntries(entryOf({ id: 5, ...waiting }), entryOf(later))).toMatchObject({
    id: 5,
    revision: 1,
    ...merged,
  });
});

test('a deletion that names what goes with the record is never given up', () => {
  const deletion = (...parts: string[]) =>
    entryOf({ operationType: 'delete', remoteId: '17', payload: { name: '旅行', parts } });
  const merging = { deletedPartsKey: 'parts' };
  const both = mergeEntries(deletion('a', 'b'), deletion('b', 'c'), merging);
  expect(both.payload).toEqual({ name: '旅行', parts: ['a', 'b', 'c'] });
  expect(mergeEntries(both, entryOf({ operationType: 'create' }), merging)).toBe(both);
});

test('what was changed back may have arrived, but what follows another field was not changed back', () => {
  const known = { title: 'a', recurrence: 'weekly', exDates: '[]' };
  const before = { title: 'b', recurrence: 'weekly', exDates: '[20]' };
  const follows = { exDates: 'recurrence' };
  const left = (after: typeof known) => withoutReturned(known, before, after, follows);
  expect(left({ ...known })).toEqual({ ...known, title: 'b', exDates: '[20]' });
  // The day that was left out belongs to the later part now.
  expect(left({ ...known, recurrence: 'until 13' })).toEqual({ ...known, title: 'b' });
});
