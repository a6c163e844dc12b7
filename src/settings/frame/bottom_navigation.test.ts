import { expect, test } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { AppSettings } from '../../app_state/settings/app_settings.ts';
import { BottomNavigationState } from './bottom_navigation.ts';

test('the bar keeps two to five tabs, each once, and takes only those that have a page', async () => {
  await using device = await createTestDevice();
  const settings = new AppSettings(device.preferences, device.clock);
  const tabIds = ['almanac', 'calendar', 'todo', 'note', 'record', 'settings'];
  const bar = new BottomNavigationState({ settings, pages: { canOpen: () => true, open() {}, tabIds } });
  bar.add('settings');
  expect([bar.tabIds.length, bar.offeredIds]).toEqual([5, ['settings']]);

  bar.remove('note');
  bar.remove('record');
  bar.add('todo');
  bar.move(0, 2);
  expect(settings.mobileNavTabs).toEqual(['calendar', 'todo', 'almanac']);

  for (const id of settings.mobileNavTabs) bar.remove(id);
  expect(settings.mobileNavTabs).toEqual(['todo', 'almanac']);
});
