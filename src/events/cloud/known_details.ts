import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { EventReminder, ReminderTrigger } from '../model/event_reminder.ts';

/** All that this version may write into `ext_data` of a repeat, a special day and reminders. */
export const knownDetails = {
  recurrence: {
    ...new RecurrenceRule({ frequency: 'monthly' }).toJson(),
    monthlyType: { type: '', days: [], weekNumber: 0, weekday: 0 },
  },
  specialData: { ...new SpecialDateData({}).toJson(), coverPresetKey: null, anniversary: null },
  reminders: [new EventReminder({ trigger: ReminderTrigger.relative('beforeStart', 0) }).toJson()],
};
