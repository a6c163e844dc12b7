import { expect, test } from 'vitest';
import { createTestDevice } from '../../../../host/testing/test_device.ts';
import { Services } from '../../../app_state/services.ts';
import { AppSettings, appSettingsKey } from '../../../app_state/settings/app_settings.ts';
import { TrackerRecord } from '../../data/tracker_record.ts';
import { DistributionCalendarState } from './distribution_calendar.ts';

test('half a year at a time, from the newest record back to the oldest', async () => {
  await using device = await createTestDevice();
  const settings = new AppSettings(device.preferences, device.clock);
  const services = new Services().provide(appSettingsKey, settings);
  const months = [
    [2026, 4],
    [2025, 11],
    [2025, 2],
  ] as const;
  const records = months.map(([year, month]) => new TrackerRecord({ name: '跑步', year, month, day: 9 }));
  const calendar = new DistributionCalendarState({ services, records });
  const shown = () => [calendar.rangeLabel, calendar.canGoBack, calendar.canGoForward];

  expect(shown()).toEqual(['2025年11月-2026年4月', true, false]);
  calendar.turn(-1);
  expect(shown()).toEqual(['2025年5月-10月', true, true]);
  calendar.turn(-1);
  expect(shown()).toEqual(['2024年11月-2025年4月', false, true]);
  // A record of a later month has come in: forward leads no further than that.
  const newest = new TrackerRecord({ name: '跑步', year: 2025, month: 8, day: 1 });
  calendar.props = { services, records: [newest, ...records.slice(2)] };
  calendar.turn(1);
  expect(shown()).toEqual(['2025年3月-8月', true, false]);
  // The first record of a new month comes in while the newest month is in sight.
  const previous = calendar.props;
  calendar.props = { services, records };
  calendar.propsChanged(previous);
  expect(shown()).toEqual(['2025年11月-2026年4月', true, false]);

  // The choice holds for every tracker that is opened from now on.
  calendar.toggle();
  expect(new DistributionCalendarState({ services, records }).isExpanded).toBe(false);
});
