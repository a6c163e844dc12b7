/*
 * Turns the milestone settings of one anniversary into all-day items, worked out afresh on each
 * call. The settings give the day counts, a count that leads to a date becomes an item, and that
 * item copies the look of its source and points back to it through `milestoneSourceId`.
 */
import type { DateTime } from '../../base/time/date_time.ts';
import { anniversaryOccurrenceDate } from '../../calendar_core/lunar/anniversary_occurrence_date.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { CalendarEvent } from '../model/calendar_event.ts';
import { EventReminder, ReminderTrigger } from '../model/event_reminder.ts';
import { AnniversaryMilestones, type MilestoneReminder } from './anniversary_milestones.ts';
import { pickedDateOf } from './special_dates.ts';

/** The milestones of an anniversary as items of their own, in the order of their dates. They are never stored. */
export function anniversaryMilestoneItems(item: CalendarEvent): readonly CalendarEvent[] {
  const { specialData, start } = item;
  // A single occurrence yields nothing, else the milestones of its series would appear once more
  // beside it.
  if (specialData?.type !== 'anniversary' || !start || item.deletedAt || item.isOccurrence()) return [];
  const { enabled, nodes, includeStart, reminder } = AnniversaryMilestones.fromItem(item);
  if (!enabled) return [];
  // The count runs from the picked date, lunar or solar, which can lie in an earlier year than
  // `start`.
  const firstDay = pickedDateOf(specialData, start);
  return nodes.flatMap(({ days, label }) => {
    const date = anniversaryOccurrenceDate(firstDay, days, includeStart);
    if (!date) return [];
    // The id joins source, date and day count: the same data gives the same id again, and two
    // milestones of one source differ.
    return new CalendarEvent({
      id: `${item.id}__${date.formatDateKey()}__milestone_${days}`,
      title: `${item.title} · ${label}（${includeStart ? '第' : '满'}${days}天）`,
      allDay: true,
      start: date,
      categoryId: item.categoryId,
      color: item.color,
      location: item.location,
      description: item.description,
      star: item.star,
      remoteId: item.remoteId,
      updatedAt: item.updatedAt,
      specialData: new SpecialDateData({ type: 'anniversary', coverPresetKey: specialData.coverPresetKey }),
      reminders: remindersOf(date, reminder),
      milestoneDays: days,
      milestoneSourceId: item.id,
    });
  });
}

function remindersOf(date: DateTime, reminder: MilestoneReminder): readonly EventReminder[] {
  // `reminder` serves as the length of the slice, so the day itself must stay first: 1 keeps
  // 2025-04-11, 2 adds 2025-04-10, and 0 keeps neither.
  const times = [date, date.addDays(-1)].slice(0, reminder).map(day => day.with({ hour: 9 }));
  return times.map(time => new EventReminder({ trigger: ReminderTrigger.at(time) }));
}
