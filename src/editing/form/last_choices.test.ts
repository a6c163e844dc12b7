import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import { QuickInput } from '../../todos/page/quick_input.ts';
import { EventFormState } from '../event/event_form.ts';
import { TodoFormState } from '../todo/todo_form.ts';

type Title = { readonly title: { onTextChanged(text: string): void } };

/**
 * The title is set before `change` runs, so a row can still replace it, as the one with '明天交房租'
 * does. The result must be true, or a save that failed would look like one that remembered
 * nothing.
 */
async function save<Form extends Title & { save(): Promise<boolean> }>(
  form: Form,
  change: (form: Form) => void,
) {
  form.title.onTextChanged('交房租');
  change(form);
  expect(await form.save()).toBe(true);
}

const listId = 'work';
const chosen = { listId, tagIds: ['urgent'], priority: 'high' } as const;

test.each<[string, (services: Services) => Promise<void>, object?]>([
  ['an untouched event', services => save(new EventFormState(services), () => {})],
  [
    'a todo of a list, with a tag and a priority that the page has chosen',
    services => save(new TodoFormState(services, { ...chosen, start: DateTime.wall(2027, 1, 9) }), () => {}),
  ],
  [
    'words that make a whole day of it',
    services => save(new EventFormState(services), form => form.title.onTextChanged('明天交房租')),
  ],
  [
    'an old event that is given another calendar, reminder and length',
    services =>
      save(new EventFormState(services, { id: 'old' }), form => {
        // These are the same three choices as in the row for a new event below. Only the `id`
        // differs, so the pair shows that editing an old event is not remembered.
        form.setCategory('default_category_work');
        form.section.setAllDay(true);
        form.section.setReminders([]);
      }),
  ],
  ['an old todo', services => save(new TodoFormState(services, { id: 'todo' }), form => form.choose(chosen))],
  [
    'a todo typed into the bar',
    async services => {
      // The bar has its own `submit()` and does not go through the `save` helper.
      const bar = new QuickInput(services);
      bar.title.onTextChanged('明天交房租');
      await bar.submit();
    },
  ],
  [
    'what was chosen for a new event',
    services =>
      save(new EventFormState(services), form => {
        form.setCategory('default_category_work');
        form.section.setAllDay(true);
        // Having no reminder is a choice too: the empty list on an all-day event is expected back
        // as -1.
        form.section.setReminders([]);
      }),
    {
      lastEventCategoryId: 'default_category_work',
      lastAllDaySelection: true,
      lastReminderMinutesFullDay: -1,
    },
  ],
  [
    'what was chosen for a new todo',
    services => save(new TodoFormState(services), form => form.choose({ listId, priority: 'high' })),
    { lastTodoListId: listId, lastTodoPriority: 'high' },
  ],
])('only what was chosen by hand for a new item is the last choice: %s', async (_, make, expected = {}) => {
  vi.spyOn(console, 'info').mockReturnValue();
  await using device = await createTestDevice({ now: DateTime.wall(2027, 1, 6, 9) });
  const services = await startServices(device);
  const start = DateTime.wall(2027, 1, 8, 9);
  await services
    .get(eventManagerKey)
    .addEvent(new CalendarEvent({ id: 'old', title: '房租', start, end: start }));
  await services.get(todoManagerKey).addTodo(new TodoItem({ id: 'todo', title: '房租' }));
  const settings = services.get(appSettingsKey);
  // A function rather than a value, because the settings have to be read once before and once
  // after the save.
  const choices = () =>
    Object.fromEntries(Object.entries(settings).filter(([name]) => name.startsWith('last')));
  // Taken after the old items are stored, so that nothing their setup does can count as a change.
  const before = choices();
  await make(services);
  // Later spreads win, so `expected` replaces just the settings it names and any other changed
  // choice fails the row. `lastTodoHasTime` is compared with its own current value, which leaves
  // it out of the check.
  expect(choices()).toEqual({ ...before, ...expected, lastTodoHasTime: settings.lastTodoHasTime });
});
