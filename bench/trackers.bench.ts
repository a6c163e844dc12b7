import { openTrackers } from '../src/trackers/data/fixtures/test_trackers.ts';
import { recordTimeOf, TrackerRecord } from '../src/trackers/data/tracker_record.ts';
import { openAppWindow } from './app_window.ts';
import type { Bench } from './harness.ts';
import { manyRecords } from './many_records.ts';

export const bench: Bench = async measure => {
  await using window = await openAppWindow();
  const { device } = window;
  const { today, now } = device.clock;
  const { trackers } = await openTrackers(device);
  await trackers.createRecords(manyRecords(today));

  await measure('20,000 records of 200 trackers read at the start', () => openTrackers(device));
  await measure('those of a month read ahead', async () => {
    const { trackers: opened } = await openTrackers(device, { isLoaded: false });
    await opened.loadDays(today.addDays(-37), today.addDays(44));
  });
  await measure('one record made, and the list of trackers in its new order', async () => {
    await trackers.createRecord(new TrackerRecord({ name: '追踪 7', value: '1', ...recordTimeOf(now) }));
    return trackers.categoriesInDisplayOrder;
  });
};
