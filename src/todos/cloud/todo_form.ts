import { TodoPriority } from '../../app_state/enumerations.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import type { Clock } from '../../base/time/clock.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { compactDateKey } from '../../calendar_core/days/calendar_dates.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { cloudDateFieldsOf, effectiveSpecialData, noCloudDate } from '../../events/cloud/cloud_dates.ts';
import { reminderToCloudCode } from '../../events/cloud/reminder_codes.ts';
import { cloudRecurrenceOf, writeRepeatFields } from '../../events/cloud/repeat_fields.ts';
import type { TodoChecklistItem } from '../../events/model/todo_checklist_item.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { trackingLinkToJson } from '../../events/model/tracking_link.ts';
import { daysOfSeries } from '../../events/series/series_days.ts';
import type { CloudRelations } from './cloud_relations.ts';

export interface TodoFormNeeds {
  readonly relations: CloudRelations;
  readonly expander: RecurrenceExpander;
  /**
   * Just the day is needed, of which the year goes into the cloud's dates; a test can pass a clock
   * that stands still.
   */
  readonly clock: Pick<Clock, 'today'>;
}

/**
 * A todo as the cloud keeps it: in flat fields, which say most of it, and exactly in `ext_data`. Each key is always
 * there, if without a value, and in this order.
 */
export function todoToCloudMap(todo: TodoItem, { relations, expander, clock }: TodoFormNeeds) {
  const { start, end, recurrence } = todo;
  // The year is taken once, so that the special data, the start and the end are worked out for the
  // same one.
  const currentYear = clock.today.year;
  const specialData = effectiveSpecialData(todo, currentYear);
  const rule = cloudRecurrenceOf(todo, expander);
  // A reminder whose code is not above 0 has no flat form and is left out here;
  // `ext_data.reminders` still holds it in full. The first code left also becomes `remind_type`.
  const codes = (todo.reminders ?? [])
    .map(reminder => reminderToCloudCode(reminder))
    .filter(code => code > 0);
  const dateOf = (date: DateTime | null, isStart: boolean) =>
    date ? cloudDateFieldsOf(date, specialData, { isStart, currentYear }) : noCloudDate;
  // An end without a start is left out of the flat fields, but `ext_data.end` keeps it.
  const [first, last] = [dateOf(start, true), dateOf(start && end, false)];
  // The two priorities run in opposite directions: 'medium' has index 2, so it is 1 in the flat
  // field and 2 in `ext_data`. Members that are undefined vanish when the map becomes JSON. The
  // zone definitions are written as an empty text instead, which the reader turns back into null.
  return {
    content: todo.title,
    todo_tracking: todo.trackingLink ? JSON.stringify(trackingLinkToJson(todo.trackingLink)) : '',
    desc: todo.description ?? '',
    priority: 3 - TodoPriority.indexOf(todo.priority),
    tag: relations.tagNameOf(todo),
    complete: todo.isCompleted,
    complete_time: secondsOf(todo.completedAt),
    create_time: secondsOf(todo.createdAt),
    is_remind: start !== null,
    year: first.year,
    month: first.month,
    day: first.day,
    hour: start?.hour ?? 0,
    min: start?.minute ?? 0,
    end_year: last.year,
    end_month: last.month,
    end_day: last.day,
    end_hour: (start && end)?.hour ?? 0,
    end_min: (start && end)?.minute ?? 0,
    whole_day: todo.allDay,
    is_lunar: specialData?.isLunar ?? false,
    is_leap_month: specialData?.isLeapMonth ?? false,
    end_leap_month: specialData?.endLeapMonth ?? false,
    ...writeRepeatFields(rule, start, specialData),
    remind_list: codes.join(','),
    remind_type: codes[0] ?? 0,
    exclude_date: (todo.exDates ?? []).map(compactDateKey).join(','),
    complete_list: JSON.stringify(completedDays(todo, expander)),
    checklist: todo.checklist.length > 0 ? JSON.stringify(todo.checklist.map(checklistForm)) : '',
    is_today: false,
    is_topmost: todo.star,
    tomatos: 0,
    version: 1,
    ext_data: {
      ...relations.namesOf(todo),
      order: todo.sortOrder,
      handPlace: todo.handPlace ?? undefined,
      star: todo.star,
      priority: TodoPriority.indexOf(todo.priority),
      location: todo.location ?? undefined,
      start: start?.toIso(),
      end: end?.toIso(),
      startTimezoneDefinition: todo.startTimezoneDefinition ?? '',
      endTimezoneDefinition: todo.endTimezoneDefinition ?? '',
      startTimezone: todo.startTimezone ?? undefined,
      endTimezone: todo.endTimezone ?? undefined,
      createdAt: todo.createdAt?.toIso(),
      updatedAt: todo.updatedAt?.toIso(),
      repeatOffsetDate: todo.repeatOffsetDate?.toIso(),
      specialData: specialData?.toJson(),
      recurrence: rule?.toJson(),
      recurrenceSkip: {
        skipHolidays: recurrence?.skipHolidays ?? false,
        skipAdjustedWorkdays: recurrence?.skipAdjustedWorkdays ?? false,
      },
      reminders: todo.reminders?.length ? todo.reminders.map(reminder => reminder.toJson()) : undefined,
    },
  };
}

/** The days up to the mark, which alone says here how far a series is done. The cloud has the days themselves. */
function completedDays(todo: TodoItem, expander: RecurrenceExpander): readonly JsonObject[] {
  const { start, recurrence, repeatOffsetDate: mark } = todo;
  if (!start || !recurrence || !mark) return [];
  // A weekly series from 6 June with a mark at the end of 13 June gives the 6th and the 13th. The
  // reader takes the latest of them as its mark, so one that lay between two days moves back to
  // the earlier day, and the same days stay done.
  return daysOfSeries(expander, todo, start, mark).map(day => ({
    date: compactDateKey(day),
    complete_time: secondsOf(day.with({ hour: 23, minute: 59, second: 59 })),
  }));
}

/**
 * The keys must match those that `readChecklist` takes apart. It drops entries with empty content,
 * so such an item doesn't come back.
 */
function checklistForm({ content, isCompleted, completedAt, createdAt }: TodoChecklistItem): JsonObject {
  return {
    content,
    completed: isCompleted,
    complete_time: secondsOf(completedAt),
    create_time: secondsOf(createdAt),
  };
}

function secondsOf(time: DateTime | null): number {
  // Milliseconds are cut off, so 1500 becomes 1. The 0 for a missing time is read back as null by
  // `readSeconds`.
  return time ? Math.trunc(time.instant / 1000) : 0;
}
