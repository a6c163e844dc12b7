import type { JsonObject } from '../../../base/text/json_object.ts';
import type { DateTime } from '../../../base/time/date_time.ts';
import type { RecurrenceRule } from '../../../calendar_core/recurrence/recurrence_rule.ts';
import type { SpecialDateData } from '../../../calendar_core/recurrence/special_date_data.ts';
import type { EventReminder } from '../../../events/model/event_reminder.ts';
import { timeText } from '../../words/said_dates.ts';

/** An event or todo that the user may want. */
export interface Draft {
  readonly title: string;
  readonly details?: string | undefined;
  readonly location?: string | undefined;
  readonly start?: DateTime | null | undefined;
  readonly end?: DateTime | null | undefined;
  readonly allDay?: boolean;
  /** Without this list the item gets the usual reminders. */
  readonly reminders?: readonly EventReminder[] | undefined;
  readonly recurrence?: RecurrenceRule | null;
  /** The lunar day of an item that repeats by it. */
  readonly specialData?: SpecialDateData | null | undefined;
}

/** The fields of a draft in the form that the app reads. They have no id: the app gives each draft its own. */
export function draftFields(draft: Draft): JsonObject {
  const { title, details, location, start, end, allDay = false, reminders, recurrence, specialData } = draft;
  return {
    title,
    ...(details && { description: details }),
    ...(location && { location }),
    ...(start && { start: timeText(start), ...(end && { end: timeText(end) }), allDay }),
    ...(start && reminders && { reminders: reminders.map(reminder => reminder.toJson()) }),
    ...(recurrence && { recurrence: recurrence.toJson() }),
    ...(specialData && { specialData: specialData.toJson() }),
  };
}
