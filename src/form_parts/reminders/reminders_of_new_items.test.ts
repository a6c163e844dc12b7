import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { ScriptedChat } from '../../ai/conversation/fixtures/scripted_chat.ts';
import { EventListImport } from '../../ai/items/event_list_import.ts';
import { pictureTextMark } from '../../ai/routing/input_tests.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { CreateItemState } from '../../editing/create/create_item.ts';
import { TodoFormState } from '../../editing/todo/todo_form.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { describeReminder } from '../../events/texts/reminder_text.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import { QuickInput } from '../../todos/page/quick_input.ts';

let device: TestDevice;
let services: Services;

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  // It is 9:00, so the items at 9:05 and 15:05 lie on either side of the ten minutes that a
  // reminder needs.
  device = await createTestDevice({ now: DateTime.wall(2027, 1, 6, 9) });
  services = await startServices(device);
});
afterEach(() => device.dispose());

/**
 * Plays a scripted talk whose extraction yields two items of the given kind, then confirms the
 * card. With another turnInto, the card is switched to that type first, so the items are stored as
 * something they were not extracted as.
 */
async function ask(kind: 'events' | 'todos', turnInto = kind, text = '交水费'): Promise<void> {
  const talk = new ScriptedChat(services);
  const items = ['09:05', '15:05'].map(time => ({ title: '交水费', start: `2027-01-06T${time}:00` }));
  await talk.ask(text, { action: 'create' }, { 'extract-schedule': { [kind]: items } });
  const card = new EventListImport(services, talk.card(kind === 'events' ? 'eventListImport' : 'todoList'));
  if (turnInto !== kind) card.chooseType(turnInto);
  await card.confirm();
}

/**
 * The same times as in the scripted answers, but as words that the title fields have to
 * understand.
 */
const words = ['今天9点05分交水费', '今天下午3点05分交水费'];

test.each<[string, () => Promise<unknown>]>([
  [
    'an event in its form',
    async () => {
      for (const text of words) {
        const { event } = new CreateItemState(services);
        event.title.onTextChanged(text);
        await event.save();
      }
    },
  ],
  [
    'one todo after the other in their form',
    async () => {
      const form = new TodoFormState(services);
      for (const text of words) {
        form.title.onTextChanged(text);
        await form.saveAndGoOn();
      }
    },
  ],
  [
    'the bar for todos',
    async () => {
      const bar = new QuickInput(services);
      for (const text of words) {
        bar.title.onTextChanged(text);
        await bar.submit();
      }
    },
  ],
  [
    'hours drawn on the calendar',
    async () => {
      for (const hour of [9, 15]) {
        const start = DateTime.wall(2027, 1, 6, hour, 5);
        const drawn = new CalendarEvent({ start, end: start.with({ hour: hour + 1 }), isDraft: true });
        // The drawn event is stored as a draft first, because the form then opens it by its id.
        await services.get(eventManagerKey).addEvent(drawn);
        const { event } = new CreateItemState(services, { id: drawn.id });
        event.title.onTextChanged('交水费');
        await event.save();
      }
    },
  ],
  ['the assistant: events', () => ask('events')],
  ['the assistant: todos', () => ask('todos')],
  ['the assistant: events made todos', () => ask('events', 'todos')],
  ['the assistant: todos made events', () => ask('todos', 'events')],
  ['the assistant: a photo', () => ask('events', 'events', `${pictureTextMark}：\n交水费`)],
])('a new item with a time is reminded of, however it was made: %s', async (_, make) => {
  await make();
  // Both stores are read together, so it does not matter which kind a route creates, but a
  // leftover or doubled item would show up.
  const stored = [...services.get(eventManagerKey).events, ...services.get(todoManagerKey).todos];
  const reminders = stored.map(item =>
    (item.reminders ?? []).map(({ trigger }) => describeReminder(trigger, item.allDay)).join(),
  );
  // Ten minutes before 9:05 is 8:55, which has already passed at 9:00, so that item is reminded of
  // at its start. For 15:05 there is time enough.
  expect(reminders).toEqual(['准点提醒', '10分钟前']);
});
