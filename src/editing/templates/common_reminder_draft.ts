import type { DateTime } from '../../base/time/date_time.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { EventReminder } from '../../events/model/event_reminder.ts';
import { allDayReminderAt } from '../../events/operations/default_reminders.ts';
import { alignRepeatToNewStart } from '../../events/series/repeat_alignment.ts';
import { dayInMonth } from '../../month_grid/month_geometry.ts';
import type { CommonReminderTemplate } from './common_reminder_templates.ts';

/** What a template makes: a whole day, all of which can be changed afterwards. */
export interface CommonReminderDraft {
  readonly title: string;
  readonly date: DateTime;
  readonly recurrence: RecurrenceRule | null;
  readonly reminders: readonly EventReminder[];
}

const reminderHour = 9;

/**
 * Fills in a template. Without a date it begins one cycle from today, or today when it comes only once: what is due now
 * was probably just done.
 */
export function draftFromTemplate(
  template: CommonReminderTemplate,
  today: DateTime,
  chosenDate?: DateTime,
): CommonReminderDraft {
  const { title, frequency, interval, daysBefore } = template;
  const date = chosenDate?.date ?? firstTemplateDate(template, today);
  const monthlyType = frequency === 'weekly' ? null : ({ type: 'MonthlyDay', days: [date.day] } as const);
  return {
    title,
    date,
    recurrence:
      frequency &&
      alignRepeatToNewStart(new RecurrenceRule({ frequency, interval, monthlyType }), date, null),
    reminders: daysBefore.map(days => new EventReminder({ trigger: allDayReminderAt(days, reminderHour) })),
  };
}

function firstTemplateDate({ frequency, interval }: CommonReminderTemplate, today: DateTime): DateTime {
  if (frequency === null) return today;
  if (frequency === 'weekly') return today.addDays(7);
  const months = frequency === 'yearly' ? 12 : interval;
  return dayInMonth(today.with({ month: today.month + months, day: 1 }), today.day);
}
