import type { Services } from '../../app_state/services.ts';
import { statutoryDayTableKey } from '../../calendar_core/days/statutory_day_table.ts';
import { recurrenceExpanderKey } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { changeOccurrence } from '../../events/series/change_occurrence.ts';

/**
 * A new todo in the form of an event. For a series it begins with the day that is shown: earlier days are not left to
 * do.
 */
export function todoFromEvent(services: Services, shown: CalendarEvent, series: CalendarEvent): TodoItem {
  const context = {
    expander: services.get(recurrenceExpanderKey),
    statutoryDays: services.get(statutoryDayTableKey),
  };
  const split =
    shown.start &&
    changeOccurrence(context, { series, date: shown.start, scope: 'future', edit: same => same });
  const { title, description, location, start, startTimezone, startTimezoneDefinition, ...event } =
    split?.added ?? series;
  const { end, endTimezone, endTimezoneDefinition, allDay, recurrence, exDates, reminders } = event;
  return new TodoItem({
    ...{ title, description, location, start, startTimezone, startTimezoneDefinition },
    ...{ end, endTimezone, endTimezoneDefinition, allDay, recurrence, exDates, reminders },
  });
}
