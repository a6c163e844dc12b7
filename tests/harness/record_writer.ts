import { join } from 'node:path';
import { FilePreferences } from '../../host/device/file_preferences.ts';
import { FolderDatabases } from '../../host/device/folder_databases.ts';
import type { Writer } from '../../host/testing/kill_while_writing.ts';
import { SystemClock } from '../../src/base/time/clock.ts';
import { openTrackers } from '../../src/trackers/data/fixtures/test_trackers.ts';
import { recordTimeOf, TrackerRecord } from '../../src/trackers/data/tracker_record.ts';

/** Writes records of ever new items, and deletes each third item with all it has. */
export const write: Writer = async (folder, confirm) => {
  const clock = new SystemClock();
  const preferences = await FilePreferences.open(join(folder, 'preferences.json'));
  const { trackers } = await openTrackers({ databases: new FolderDatabases(folder), preferences, clock });
  const time = recordTimeOf(clock.now);
  for (let item = trackers.categories.length; ; item++) {
    const name = `${clock.instant} ${item}`;
    await trackers.createRecords(
      [1, 2, 3].map(value => new TrackerRecord({ name, value: `${value}`, ...time })),
    );
    confirm(`3 ${name}`);
    if (item % 3 > 0) continue;
    confirm(`0 ${name}`);
    await trackers.deleteItem(name);
  }
};
