import { join } from 'node:path';
import { expect, test } from 'vitest';
import { FilePreferences } from '../../host/device/file_preferences.ts';
import { FolderDatabases } from '../../host/device/folder_databases.ts';
import { SystemClock } from '../../src/base/time/clock.ts';
import { openTrackers } from '../../src/trackers/data/fixtures/test_trackers.ts';
import { recordTimeOf, TrackerRecord } from '../../src/trackers/data/tracker_record.ts';
import { openPage, startApp } from '../harness/journey.ts';

test('of thousands of records the one that was found is in view, and a press edits it', async () => {
  const app = await startApp();
  const clock = new SystemClock();
  const preferences = await FilePreferences.open(join(app.dataDir, 'preferences.json'));
  const { trackers } = await openTrackers({
    databases: new FolderDatabases(app.dataDir),
    preferences,
    clock,
  });
  const records = Array.from({ length: 3000 }, (_, age) => {
    const desc = age % 5 === 0 ? '早餐前称的，比昨天少一点。'.repeat(age % 12) : '';
    const time = recordTimeOf(clock.now.addDays(-age));
    return new TrackerRecord({ name: '体重', value: `${age}`, unit: '克', desc, ...time });
  });
  await trackers.createRecords(records);

  const page = await openPage({ app });
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.getByRole('button', { name: '追踪', exact: true }).click();
  await page.getByRole('main').getByRole('button', { name: '搜索' }).click();
  await page.keyboard.type('2345');
  await page.getByRole('button', { name: '2345克' }).click();
  const found = page.locator('li[aria-current]', { hasText: '2345克' });
  await expect.poll(async () => (await found.boundingBox())?.y).toBeLessThan(250);

  // What comes into sight above it does not push it away.
  await found.hover();
  const placeBefore = (await found.boundingBox())?.y ?? 0;
  await page.mouse.wheel(0, -400);
  await expect.poll(async () => (await found.boundingBox())?.y).toBeCloseTo(placeBefore + 400, -1);

  await found.getByRole('button').click();
  await expect.poll(() => page.getByRole('textbox', { name: '数值' }).inputValue()).toBe('2345');
});
