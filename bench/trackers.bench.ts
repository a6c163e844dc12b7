import type { DateTime } from '../src/base/time/date_time.ts';
import { openTrackers } from '../src/trackers/data/fixtures/test_trackers.ts';
import { recordTimeOf, TrackerRecord } from '../src/trackers/data/tracker_record.ts';
import { openAppWindow } from './app_window.ts';
import type { Bench } from './harness.ts';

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

/** Some of them have many more than others. */
function manyRecords(today: DateTime): readonly TrackerRecord[] {
  return Array.from({ length: 20_000 }, (_, number) => {
    const name = `追踪 ${Math.floor((((number * 7919) % 1000) / 1000) ** 2 * 200)}`;
    const time = today.addDays(-(number % 900)).with({ hour: number % 24, minute: number % 60 });
    return new TrackerRecord({
      name,
      type: '类别',
      value: `${number % 90}`,
      unit: '分钟',
      ...recordTimeOf(time),
    });
  });
}
