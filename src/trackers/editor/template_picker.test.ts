/*
 * Checks how the picker's state turns stored records into items with categories, and how search
 * and choice act on each other. It runs on real services on a test device, with no component
 * drawn.
 */
import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { recordManagerKey } from '../data/record_manager.ts';
import { TrackerRecord } from '../data/tracker_record.ts';
import { RecordTemplatePickerState } from './template_picker.ts';

test('items come with the categories of their records, locked ones with their name alone', async () => {
  // Keeps info messages out of the test output.
  vi.spyOn(console, 'info').mockReturnValue();
  await using device = await createTestDevice();
  const trackers = (await startServices(device)).get(recordManagerKey);
  // 跑步 is there twice with different units, so that the newer record has to win.
  const rows = [
    ['运动', '跑步', '公里', 1],
    ['运动', '跑步', 'km', 3],
    ['运动', '', '', 2],
    ['运动', '游泳', '米', 2],
    ['睡眠', '深睡', '小时', 9],
  ] as const;
  await trackers.createRecords(
    rows.map(([name, type, unit, day]) => new TrackerRecord({ name, type, unit, year: 2026, month: 5, day })),
  );
  // Locked after its record is stored, so 小时 exists but must not show.
  await trackers.changeCategory('睡眠', item => item.copyWith({ isLock: true }));

  const picker = new RecordTemplatePickerState({ trackers });
  const detach = picker.attach(() => {});
  await vi.waitFor(() => expect(picker.isLoading).toBe(false));
  const shown = () =>
    picker.shownSources.map(({ name, categories }) => [name, ...categories.map(c => c.type + c.unit)]);
  // 睡眠 leads with its record of day 9. 跑步 has the km of day 3, not the 公里 of day 1, and the empty
  // type sorts first.
  expect(shown()).toEqual([
    ['睡眠', ''],
    ['运动', '', '游泳米', '跑步km'],
  ]);

  picker.showTemplates();
  picker.search('KM');
  // The search ignores case and leaves the templates.
  expect([picker.areTemplatesShown, shown().flat()[0]]).toEqual([false, '运动']);
  picker.choose('运动');
  picker.search('小时');
  // The unit of the locked item is not found, and the hidden choice reads as null.
  expect([picker.chosen, shown()]).toEqual([null, []]);
  picker.search('');
  // The choice was only hidden and is back with the empty search.
  expect(picker.chosen?.name).toBe('运动');
  detach();
});
