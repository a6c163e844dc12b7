/*
 * Each case damages one stored item in a folder of saved data, starts the services on it and lets
 * them write to the same store where that could overwrite the damage. Two things must then hold: a
 * toast names the kind and number of unreadable items, and the damaged text is still somewhere on
 * the device. A case is therefore a label, a function that does the damage before the start and an
 * act that runs after it.
 */
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { beforeEach, expect, test, vi } from 'vitest';
import type { TestDevice } from '../../../host/testing/test_device.ts';
import { databaseTexts, thaw } from '../../../tests/harness/data_folders.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { builtInEventReminderStoreKey } from '../../events/range/built_in_event_reminder_store.ts';
import { formDraftsKey } from '../../form_parts/drafts/form_drafts.ts';
import { noteGroupsKey } from '../../groups/store/entity_group_store.ts';
import { todoAccountStoreKey } from '../../todos/store/todo_account_store.ts';
import { TodoList } from '../../todos/store/todo_list.ts';
import { recordManagerKey } from '../../trackers/data/record_manager.ts';
import { TrackerRecord } from '../../trackers/data/tracker_record.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { readSavedWeatherCity } from '../../weather/service/saved_weather_city.ts';
import { weatherServiceKey } from '../../weather/service/weather_service.ts';
import { startServices } from './fixtures/start_services.ts';

// The damage is deliberate, so errors logged about it are kept out of the test output.
beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue();
});

/**
 * Breaks off inside a string, so JSON.parse throws on it. The Chinese word in it is the mark that
 * the last check searches for.
 */
const damaged = '[{"损坏';

/**
 * Exactly one row must change. A case whose condition no longer matches the saved data fails here,
 * instead of going on with nothing damaged.
 */
const inFile = (file: string, update: string) => async (device: TestDevice) => {
  const database = new Sqlite(join(device.dataFolder, file));
  expect(database.prepare(`UPDATE ${update}`).run(damaged).changes).toBe(1);
  database.close();
};
const inPreferences = (key: string) => (device: TestDevice) => device.preferences.write({ [key]: damaged });

type Act = (services: Services) => Promise<unknown>;
/**
 * For the cases in which loading alone has to report the damage.
 */
const nothing: Act = async () => {};

test.each<[string, (device: TestDevice) => Promise<void>, Act]>([
  ['日程 1 项', inFile('events.db', "events SET recurrence = ? WHERE id = 'checkup'"), nothing],
  ['待办 1 项', inFile('todos.db', "todos SET recurrence = ? WHERE id = 'curtains'"), nothing],
  ['追踪 1 项', inFile('records.db', 'records SET year = ? WHERE id = 1'), nothing],
  ['节日 1 项', inFile('holiday.db', "holiday SET holiday_type = ? WHERE name = '祭祖'"), nothing],
  ['排班 1 项', inFile('arranges.db', 'arrange SET work_list = ?'), nothing],
  // Defaults take the place of these:
  [
    '日历列表 1 项',
    inFile('accounts.db', "accounts SET calendars = ? WHERE id = 'default_account'"),
    nothing,
  ],
  [
    '待办清单 1 项',
    inFile('todo_accounts.db', 'accounts SET lists = ?'),
    services => services.get(todoAccountStoreKey).addList(new TodoList({ name: '新的', color: 0xff000000 })),
  ],
  [
    '便签分组 1 项',
    inFile('note_groups.db', "note_group_entities SET data = ? WHERE stable_key = 'defaults'"),
    services => services.get(noteGroupsKey).editDefaultGroup('新的'),
  ],
  [
    '追踪项目 1 项',
    inFile('records.db', "record_categories SET is_lock = ? WHERE name = '体重'"),
    async services => {
      const trackers = services.get(recordManagerKey);
      // The lock is read only after loading, since before that the answer would not come from the
      // stored tracker.
      await trackers.whenLoaded();
      // Whether the tracker is locked may be all that cannot be read of it, so it counts as locked.
      const before = trackers.isLocked('体重');
      await trackers.createRecord(new TrackerRecord({ name: '体重' }));
      expect([before, trackers.isLocked('体重')]).toEqual([true, true]);
    },
  ],
  [
    '设置 1 项',
    inPreferences('weekStart'),
    async services => {
      services.get(appSettingsKey).change({ weekStart: 6 });
      await services.get(appSettingsKey).saveAllSettings();
    },
  ],
  [
    '草稿 1 项',
    inPreferences('formDrafts'),
    async services => {
      services.get(formDraftsKey).keep('event', { title: '新的' });
      await services.get(formDraftsKey).finishWrites();
    },
  ],
  [
    '节日提醒 1 项',
    inPreferences('built_in_event_reminders_v1'),
    services =>
      services
        .get(builtInEventReminderStoreKey)
        .save({ categoryId: 'default_category_solar_term', id: '', title: '夏至' }, []),
  ],
  [
    '天气城市 1 项',
    inPreferences('weather_saved_cities_v2'),
    async services => services.get(weatherServiceKey).addCity(readSavedWeatherCity({ id: '101020100' })),
  ],
])('%s: the user hears of what cannot be read, and it is kept', async (missing, damage, act) => {
  // The damage is done before the reopening, so that the services meet it while they load.
  const whole = await thaw('0.1.0');
  await damage(whole);
  await using device = await whole.reopen();
  const services = await startServices(device);
  await act(services);
  device.clock.advance(500);
  const toast = services.get(toastCenterKey).toast.value?.text;
  expect(toast).toContain(`有内容无法读取：${missing}。原内容保留在本机`);
  // Preferences are written in the background, so a late write that dropped the content has to
  // land before the search.
  await device.preferences.finishWrites();
  // Database texts and preferences are searched together: the content may have been moved, as long
  // as it is kept somewhere.
  const kept = [...(await databaseTexts(device.dataFolder)).values(), JSON.stringify(device.preferences.all)];
  expect(kept.join()).toContain('损坏');
});
