import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { recordTagsKey } from '../../groups/store/entity_group_store.ts';
import { recordManagerKey } from '../../trackers/data/record_manager.ts';
import type { TrackerRecord } from '../../trackers/data/tracker_record.ts';
import { canLock } from '../can_lock.ts';
import type { DemoSeedClock } from '../demo_seed_clock.ts';
import { addLongHistories } from './long_histories.ts';
import { addRecentTrackerSamples } from './recent_samples.ts';
import { SampleSeries, sampleValue } from './sample_series.ts';
import { trackerItems } from './tracker_items.ts';

/** Stores trackers and their records. Those that the user has changed since the last time stay as they are. */
export async function seedDemoTrackers(services: Services, clock: DemoSeedClock): Promise<void> {
  const samples = new SampleSeries(clock);
  addLongHistories(samples);
  addRecentTrackerSamples(samples, clock);
  // These come last, since on some days there is one more of them: all others keep their ids.
  addMonthlyBalances(samples);

  const trackers = services.get(recordManagerKey);
  const tags = services.get(recordTagsKey);
  const tagUuids = new Map<string, string>();
  for (const tag of new Set(trackerItems.map(([, , , tag]) => tag))) {
    tagUuids.set(tag, await tags.findOrCreateGroupByName(tag));
  }
  const isLocking = await canLock(services);
  await trackers.whenLoaded();
  await trackers.change(edit => {
    for (const [name, iconCodePoint, colorValue, tag, flags] of trackerItems) {
      if (trackers.hasCategory(name)) continue;
      const look = { iconCodePoint, colorValue, tag, tagUuid: tagUuids.get(tag), ...flags };
      const isLock = isLocking && flags?.isLock;
      edit.changeCategory(name, item => item.copyWith({ ...look, isLock }), { sync: false });
    }
    const now = clock.now.asWall();
    const examples = new Map<string, TrackerRecord>();
    for (const [at, record] of samples.records.entries()) {
      // Nobody knows yet what the rest of the day brings, nor what is left at the end of this month.
      if (!record.time.isAfter(now)) examples.set(`${-at - 1}`, record);
    }
    for (const record of trackers.records) {
      if (!isDemoRecord(record)) continue;
      if (record.needsCloudSync) examples.delete(record.id);
      else if (!examples.has(record.id)) edit.deleteRecord(record.id, { sync: false });
    }
    for (const [id, record] of examples) edit.putRecord(record.copyWith({ id }), { sync: false });
  });
}

/** Whether a record is one of the examples. The user's own have numbers above 0. */
export function isDemoRecord({ id }: TrackerRecord): boolean {
  return Number(id) < 0;
}

/** Adds what is left of each month's income, on its last day. */
function addMonthlyBalances(samples: SampleSeries): void {
  const balances = new Map<number, number>();
  for (const { name, year, month, value } of samples.records) {
    if (name !== '收入记录' && name !== '支出记录') continue;
    const lastDay = DateTime.wall(year, month + 1, 0).epochDay;
    const sign = name === '收入记录' ? 1 : -1;
    balances.set(lastDay, (balances.get(lastDay) ?? 0) + sign * Number(value));
  }
  const sample = { name: '月度结余', type: '家庭结余', unit: '元', desc: '由当月收入与支出自动汇总生成' };
  for (const [lastDay, balance] of [...balances].sort(([a], [b]) => a - b)) {
    samples.add(sample, sampleValue(balance), DateTime.ofEpochDay(lastDay).with({ hour: 20, minute: 10 }));
  }
}
