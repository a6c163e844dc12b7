import { createTestDevice } from '../host/testing/test_device.ts';
import { noEffects } from '../src/app_state/effects.ts';
import { AppSettings } from '../src/app_state/settings/app_settings.ts';
import { ValueNotifier } from '../src/base/change/change_notifier.ts';
import { microsPerMinute } from '../src/base/time/duration.ts';
import { StatutoryDayTable } from '../src/calendar_core/days/statutory_day_table.ts';
import { RecurrenceExpander } from '../src/calendar_core/recurrence/recurrence_expander.ts';
import { EventReminder, ReminderTrigger } from '../src/events/model/event_reminder.ts';
import { TodoItem } from '../src/events/model/todo_item.ts';
import type { AgendaItem } from '../src/events/range/item_source.ts';
import { ItemReminders } from '../src/reminders/plan/item_reminders.ts';
import { NotificationManager } from '../src/reminders/plan/notification_manager.ts';
import { ReminderSounds } from '../src/reminders/sounds/reminder_sounds.ts';
import type { Bench } from './harness.ts';
import { usualEvents } from './usual_events.ts';

/**
 * Each item has two reminders, ten minutes and one day (1,440 minutes) before its start.
 */
const reminders = [10, 1440].map(
  minutes =>
    new EventReminder({ trigger: ReminderTrigger.relative('beforeStart', minutes * microsPerMinute) }),
);

export const bench: Bench = async measure => {
  await using device = await createTestDevice();
  // Silences info messages, which would cost time and mix with the printed results.
  console.info = () => {};
  const settings = new AppSettings(device.preferences, device.clock);
  // Stands for a change that concerns every reminder: the manager receives it among its other
  // changes, and the first measurement raises it.
  const allChanged = new ValueNotifier(0);
  const notifications = new NotificationManager({
    device,
    settings,
    sounds: new ReminderSounds(settings, device.files),
    effects: noEffects,
    otherChanges: [allChanged],
  });
  const { today } = device.clock;
  let events: readonly AgendaItem[] = usualEvents(10_000).map(event => event.copyWith({ reminders }));
  const todos = Array.from({ length: 5000 }, (_, number) => {
    const start = today.addDays((number % 2000) - 1000).with({ hour: 9 });
    return new TodoItem({ id: `todo${number}`, start, reminders, isCompleted: number % 2 === 0 });
  });
  // The items are given as functions, since the second measurement puts a new list into the
  // variable and the source must see that one.
  for (const [kind, items] of [['event', () => events] as const, ['todo', () => todos] as const]) {
    notifications.addSource(
      new ItemReminders({
        kind,
        items,
        // The items exist from the start, so there is nothing to wait for.
        async whenLoaded() {},
        calendars: { findCalendarCategory: () => null },
        expander: new RecurrenceExpander(new StatutoryDayTable()),
        clock: device.clock,
        settings: { allDayReminderHour: 9 },
      }),
    );
  }
  notifications.init();
  await notifications.rebuildLocalReminders();

  await measure('plan all reminders of 10,000 events and 5,000 todos anew', () => {
    allChanged.value++;
    return notifications.rebuildLocalReminders();
  });
  await measure('plan them after a change of one event', () => {
    const [first, ...others] = events;
    // The changed event moves to the end, so each round changes a different one. The others remain
    // the same objects, and the list is a new one.
    events = first ? [...others, first.copyWith({ title: `${first.title}.` })] : [];
    return notifications.rebuildLocalReminders();
  });
};
