/*
 * Tests `AppSettings` on a test device: how stored preferences are read, when and what is saved,
 * what follows a failed save, and who is told of a change. `start` stores preferences and then
 * builds the settings on them; `restart` reopens the device and builds them again, which shows
 * what has really been stored. Both work on the shared `device`, and time passes only as far as a
 * test advances its clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { DateTime } from '../../base/time/date_time.ts';
import type { PreferenceChanges } from '../../platform/preferences.ts';
import { SqlError } from '../../platform/sqlite.ts';
import { AppSettings } from './app_settings.ts';
import type { SettingValues } from './settings_table.ts';

/**
 * `restart` replaces it, so read it anew afterwards instead of keeping an earlier reference.
 */
let device: TestDevice;

// The spy keeps expected errors out of the output and lets a test count them.
beforeEach(async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  device = await createTestDevice();
});
// Spies are removed first, so that the device is disposed of with its own methods back in place.
afterEach(async () => {
  vi.restoreAllMocks();
  await device.dispose();
});

/** The settings of an app that starts with these preferences. */
async function start(stored: PreferenceChanges = {}): Promise<AppSettings> {
  // Written before the settings are built, since they are expected to hold these values at once.
  // With the default `{}` nothing is added, and what an earlier run has stored is read.
  await device.preferences.write(stored);
  return new AppSettings(device.preferences, device.clock);
}

async function restart(): Promise<AppSettings> {
  device = await device.reopen();
  return start();
}

test('a damaged setting costs only itself, and stays as it is until the user sets it', async () => {
  // Three kinds of damage: JSON that breaks off, a text where a number belongs, and a list with an
  // unknown tab.
  const damaged = {
    widgetAppearanceConfigs: '{"theme":',
    weekStart: 'Sunday',
    mobileNavTabs: ['todo', 'gone'],
  };
  // The sound values beside them come in stored forms: 2 is the position of 'dark', and the tag
  // ids are a list within a text.
  const settings = await start({
    ...damaged,
    themeMode: 2,
    lastTodoTagIds: '["a","b"]',
    recordListWidth: 500,
  });
  expect(settings).toMatchObject({
    weekStart: 1,
    themeMode: 'dark',
    lastTodoTagIds: ['a', 'b'],
    recordListWidth: 500,
  });
  // One error for each damaged setting, none for the sound ones.
  expect(console.error).toHaveBeenCalledTimes(3);

  // Only `weekStart` among the damaged ones is set here, so the other two must still be found in
  // their raw form after the save.
  settings.change({ weekStart: 7, showWeeks: false });
  await settings.saveAllSettings();
  expect(await restart()).toMatchObject({ weekStart: 7, showWeeks: false, themeMode: 'dark' });
  expect(device.preferences.getString('widgetAppearanceConfigs')).toBe(damaged.widgetAppearanceConfigs);
  expect(device.preferences.getStrings('mobileNavTabs')).toEqual(damaged.mobileNavTabs);
});

test('weeks begin on Sunday where a file has 0 for it', async () => {
  expect((await start({ weekStart: 0 })).weekStart).toBe(7);
});

test('only what was switched off stays away from the cloud', async () => {
  // "no" is not the boolean false, so it does not switch the to-dos off.
  const settings = await start({ cloudSyncModulesV1: '{"notes":false,"todos":"no"}' });
  expect(settings.isSyncScopeEnabled('notes')).toBe(false);
  expect(settings.isSyncScopeEnabled('todos')).toBe(true);
});

test('chosen tabs survive a restart, and a former default is replaced only once', async () => {
  const former = ['almanac', 'calendar', 'course', 'todo', 'record'] as const;
  let settings = await start({ mobileNavTabs: former });
  expect(settings.mobileNavTabs).toEqual(['almanac', 'calendar', 'todo', 'note', 'record']);

  // The last choice equals the former default. It must survive too, because by now the user has
  // chosen it.
  for (const chosen of [['todo', 'note'], ['calendar', 'cycle', 'todo'], former] as const) {
    settings.change({ mobileNavTabs: chosen });
    await settings.saveAllSettings();
    settings = await restart();
    expect(settings.mobileNavTabs).toEqual(chosen);
  }
});

// Each row has the stored preferences first, then the values expected of them. Numbers out of
// range go to the nearest limit (99 becomes 60, 0 becomes 1), an unknown choice falls back to a
// default, and missing parts are filled in, such as the opacity of 0.75. The rows with other key
// names cover settings that are read from a differently named preference.
test.each<[PreferenceChanges, Partial<SettingValues>]>([
  [
    { trainTicketPresaleDays: 99, upcomingWidgetDays: 0 },
    { trainTicketPresaleDays: 60, upcomingWidgetDays: 1 },
  ],
  [{ weekendRestShowTypes: ['3', '1', 'x', '7'] }, { weekendRestShowTypes: [3] }],
  [{ weekendRestShowTypes: ['2', '1'] }, { weekendRestShowTypes: [1, 2] }],
  [
    { calendarEventColorMode: '1', trainTicketFontSize: 7 },
    { calendarEventColorMode: 'solid', trainTicketFontSize: 'medium' },
  ],
  [{ customWeekStartDate: '2025-02-17' }, { customWeekStartDate: DateTime.wall(2025, 2, 17) }],
  [{ widgetAppearanceConfigs: '{"theme":"frost"}' }, { widgetAppearance: { theme: 'frost', opacity: 0.75 } }],
  [
    { todo_group_type_cache: 'board', imageThemeKey: 'gone' },
    { todoGroupType: 'board', imageThemeKey: 'none' },
  ],
  [{ homeTabMode: '2' }, { homeTabMode: 'todo' }],
  [
    { rememberLastTab: false, home_tab_cache: 3 },
    { homeTabMode: 'almanac', lastMobileTabId: 'note', lastDesktopTabId: 'record' },
  ],
  [
    { rememberFormTags: false, rememberFormAllDay: true },
    { formTagsMode: 'default', formAllDayMode: '__last__' },
  ],
])('%j is read as %j', async (stored, values) => {
  expect(await start(stored)).toMatchObject(values);
});

test('a burst of changes is one save of what has changed', async () => {
  const settings = await start();
  // Saves whatever a fresh start may have pending, so that the write counted below holds only the
  // burst.
  await settings.saveAllSettings();
  const write = vi.spyOn(device.preferences, 'write');
  // The ten changes take 100 ms. After 299 ms more, a wait that ran from the first change would
  // long be over; that nothing is written yet shows that each change starts the 300 ms anew.
  for (let size = 11; size <= 20; size++) {
    settings.change({ dayFontSize: size });
    device.clock.advance(10);
  }
  settings.change({ customWeekEndDate: DateTime.wall(2025, 6, 30) });
  device.clock.advance(299);
  expect(write).not.toHaveBeenCalled();
  device.clock.advance(1);
  await vi.waitFor(() => expect(write).toHaveBeenCalled());
  // One write with the last size only, and with the date in its text form.
  expect(write.mock.calls).toEqual([[{ dayFontSize: 20, customWeekEndDate: '2025-06-30T00:00:00.000' }]]);
});

test.each([
  ['full', new SqlError('full', 'disk full')],
  ['other', new Error('not a file')],
])(
  'the user hears once that nothing is stored (%s), and the next save makes up for it',
  async (kind, error) => {
    // Stands in for the effects of a store, of which only this method is needed here.
    const writeFailed = vi.fn();
    const settings = new AppSettings(device.preferences, device.clock, { writeFailed });
    const write = vi.spyOn(device.preferences, 'write').mockRejectedValue(error);
    settings.change({ noteSortMode: 'title' });
    await expect(settings.saveAllSettings()).rejects.toThrow(error);
    settings.change({ hapticFeedbackEnabled: false });
    device.clock.advance(300);
    await vi.waitFor(() => expect(write).toHaveBeenCalledTimes(2));
    // Two writes have failed, but there is one notice. The plain `Error` arrives with the kind
    // 'other'.
    expect(writeFailed.mock.calls).toEqual([['AppSettings', expect.objectContaining({ kind })]]);

    write.mockRestore();
    // No setting is changed again before this save, so both values must have been kept as unsaved
    // through the failures.
    await settings.saveAllSettings();
    expect(await restart()).toMatchObject({ noteSortMode: 'title', hapticFeedbackEnabled: false });
  },
);

test('a change that is taken back while it is being saved stays taken back', async () => {
  const settings = await start();
  settings.change({ showWeeks: false });
  const saved = settings.saveAllSettings();
  // Gives the save a turn to get under way, so that the next change falls in the middle of it.
  await Promise.resolve();
  settings.change({ showWeeks: true });
  await Promise.all([saved, settings.saveAllSettings()]);
  expect((await restart()).showWeeks).toBe(true);
});

test('a change that is taken back after a save of unknown outcome stays taken back', async () => {
  const settings = await start();
  const { preferences } = device;
  // Takes hold of the real method before the spy replaces it; otherwise the mock would call the
  // spy again.
  const write = preferences.write.bind(preferences);
  // The value reaches the disk although the caller sees a failure. If the settings then took the
  // old value for the stored one, changing back to true would look like no change, and false would
  // return after the restart.
  vi.spyOn(preferences, 'write').mockImplementationOnce(async changes => {
    await write(changes);
    throw new Error('connection broke off');
  });
  settings.change({ showWeeks: false });
  await expect(settings.saveAllSettings()).rejects.toThrow('connection broke off');
  settings.change({ showWeeks: true });
  await settings.saveAllSettings();
  expect((await restart()).showWeeks).toBe(true);
});

test('a change tells whom it concerns', async () => {
  const settings = await start();
  const heard: string[] = [];
  settings.settingsChanges.listen(() => heard.push('settings'));
  settings.calendarDisplayRevision.listen(() => heard.push('calendar'));
  settings.themeRevision.listen(() => heard.push('theme'));
  settings.syncScopeRevision.listen(() => heard.push('sync'));
  // Listeners have to be called within the change itself, as the list is returned right after it.
  // It is one shared array, emptied at each call.
  const hearsOf = (change: () => void) => {
    heard.length = 0;
    change();
    return heard;
  };

  // `toEqual` also checks the order: the narrower notice comes before the general one.
  expect(hearsOf(() => settings.change({ weekStart: 7 }))).toEqual(['calendar', 'settings']);
  expect(hearsOf(() => settings.change({ weekStart: 7 }))).toEqual([]);
  // Two settings in one change give a single notice.
  expect(hearsOf(() => settings.change({ colorPresetKey: 'teal', imageThemeKey: 'none' }))).toEqual([
    'theme',
  ]);
  expect(hearsOf(() => settings.change({ showMobileAiButton: false }))).toEqual(['settings']);
  expect(hearsOf(() => settings.change({ lastTodoListId: 'work' }))).toEqual([]);
  expect(hearsOf(() => settings.change({ enableCloudSync: false }))).toEqual(['sync', 'settings']);
  // Setting the same scope once more, as below, tells nobody.
  expect(hearsOf(() => settings.setSyncScopeEnabled('notes', true))).toEqual(['sync', 'settings']);
  expect(hearsOf(() => settings.setSyncScopeEnabled('notes', true))).toEqual([]);
});
