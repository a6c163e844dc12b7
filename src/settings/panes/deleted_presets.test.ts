import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { EventFormState } from '../../editing/event/event_form.ts';
import { TodoFormState } from '../../editing/todo/todo_form.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { calendarDeleter } from '../../events/calendars/calendar_deleter.ts';
import { todoAccountStoreKey } from '../../todos/store/todo_account_store.ts';
import { defaultTodoAccountId } from '../../todos/store/todo_list.ts';
import { todoTagManagerKey } from '../../todos/store/todo_tag_manager.ts';
import { presetTagsLabel, setPresetTags } from './preset_tags.ts';

test('what new items begin with gives way when it was deleted', async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  await using device = await createTestDevice();
  const services = await startServices(device);
  const settings = services.get(appSettingsKey);
  // The last used calendar differs from the default one, so the fallback can be told apart from
  // the preset.
  settings.change({
    defaultEventCalendarId: 'default_category_work',
    lastEventCategoryId: 'default_category_family',
    formListMode: 'work',
  });
  setPresetTags(settings, ['default_tag_work', 'default_tag_family']);
  // Builds new form states on each call, because the question is what a form opened at that moment
  // begins with.
  const seen = () => {
    const { listId, tagIds } = new TodoFormState(services);
    const { categoryId } = new EventFormState(services, {});
    return [categoryId, listId, tagIds, presetTagsLabel(settings, services.get(todoTagManagerKey))];
  };
  expect(seen()).toEqual([
    'default_category_work',
    'work',
    ['default_tag_work', 'default_tag_family'],
    '工作, 家庭',
  ]);

  // A calendar that the user has named takes new events also while it is hidden.
  const calendars = services.get(calendarAccountManagerKey);
  const work = calendars.findCalendarCategory('default_category_work');
  if (work) await calendars.updateCategoriesAndSync([work], one => one.copyWith({ isEnabled: false }));
  expect(seen()[0]).toBe('default_category_work');

  await calendarDeleter(services).deleteCalendarCategory('default_category_work');
  await services.get(todoAccountStoreKey).deleteList({ accountId: defaultTodoAccountId, id: 'work' });
  await services.get(todoTagManagerKey).deleteTag('default_tag_work');
  expect(seen()).toEqual(['default_category_family', 'inbox', ['default_tag_family'], '家庭']);
  // Without the last tag the list is empty and the label says that none is kept. slice(2) skips
  // the calendar and the list, which this step does not touch.
  await services.get(todoTagManagerKey).deleteTag('default_tag_family');
  expect(seen().slice(2)).toEqual([[], '不保留']);
});
