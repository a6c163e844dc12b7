/*
 * Registers sample views for the gallery, each of which opens a reminder dialog through a
 * presenter. Two show the chooser, for timed and for all-day items, and the others show the editor
 * in its different forms.
 */
import { DateTime } from '../../base/time/date_time.ts';
import { microsPerHour, microsPerMinute } from '../../base/time/duration.ts';
import { EventReminder, ReminderTrigger } from '../../events/model/event_reminder.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { OpenedSample } from '../opened_sample.tsx';
import { showReminderChooser } from './show_reminder_chooser.tsx';
import { showReminderEditor } from './show_reminder_editor.tsx';

const inMinutes = (minutes: number) => ReminderTrigger.relative('beforeStart', minutes * microsPerMinute);
const reminders = [
  new EventReminder({ trigger: inMinutes(10), continuous: true }),
  new EventReminder({ trigger: inMinutes(45) }),
  new EventReminder({ trigger: ReminderTrigger.at(DateTime.wall(2026, 12, 31, 0, 40)) }),
];
/**
 * Its type is among the types below, so it stays chosen, and 180 minutes are shown as 3 hours.
 */
const threeHoursBefore = ReminderTrigger.relative('beforeEnd', 3 * microsPerHour);
const types = ['beforeStart', 'afterStart', 'beforeEnd', 'absoluteTime'] as const;

export const screen: RegisteredScreen = {
  title: '提醒',
  views: {
    定时: () => (
      <OpenedSample open={presenter => showReminderChooser(presenter, { reminders, allDay: false })} />
    ),
    全天: () => (
      <OpenedSample open={presenter => showReminderChooser(presenter, { reminders: [], allDay: true })} />
    ),
    自定义: () => (
      <OpenedSample open={presenter => showReminderEditor(presenter, { trigger: threeHoursBefore, types })} />
    ),
    // With no time in the trigger, the editor proposes one hour from now, with the seconds
    // cleared.
    指定时间: () => (
      <OpenedSample
        open={presenter => showReminderEditor(presenter, { trigger: ReminderTrigger.at(null), types })}
      />
    ),
    // A given day switches the editor to days and hours; this one opens at 9:00 two days before.
    全天的自定义: () => (
      <OpenedSample
        open={presenter => showReminderEditor(presenter, { trigger: null, day: { daysBefore: 2, hour: 9 } })}
      />
    ),
  },
};
