/*
 * Describes one firing of a reminder for one occurrence of an item. The moment is fixed in the
 * constructor, while id, texts, begin and the rest are worked out by getters from the same fields.
 * The id is made of kind, family, start and trigger and leaves out the fire time, so a postponed
 * reminder keeps it. Calendars are looked up on asking, to hide an item and to decide whether the
 * cloud may hear of an event.
 */
import { textHash } from '../../base/text/text_hash.ts';
import type { Clock } from '../../base/time/clock.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { microsPerMillisecond } from '../../base/time/duration.ts';
import { isBuiltInAccountId } from '../../events/calendars/built_in_calendars.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import type { EventReminder, ReminderTrigger } from '../../events/model/event_reminder.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import type { Occurrence } from '../../events/range/occurrences.ts';
import { familyOf } from '../../events/series/series_family.ts';
import { clocksElsewhere } from '../../events/texts/clocks_elsewhere.ts';
import type { RemindedTime } from '../../platform/reminders.ts';
import type { RemindedItem } from '../cloud/reminded_item.ts';
import { occasionId, type SourceReminder } from './reminder_source.ts';

/** Finds the calendar of an event. */
interface Calendars {
  /**
   * Null stands for a calendar that is not known. It hides nothing, but it keeps an event from the
   * cloud.
   */
  findCalendarCategory(id: string): CalendarCategory | null;
}

interface ItemReminderFields {
  readonly kind: string;
  readonly item: AgendaItem;
  readonly occurrence: Occurrence;
  readonly reminder: EventReminder;
  /** All reminders that the item has. */
  readonly rules: readonly EventReminder[];
  readonly fireTime: DateTime;
  /**
   * Set by `postponed`: the reminder then comes as the item begins and not at the moment its
   * trigger names.
   */
  readonly isLate?: boolean;
  readonly clock: Clock;
  readonly calendars: Calendars;
}

const dayMs = 86_400_000;

/**
 * A reminder of an event or a todo, or of one of its days. Most are never told, so all but the time is made when asked
 * for.
 */
export class ItemReminder implements SourceReminder {
  readonly time: number;

  constructor(private readonly fields: ItemReminderFields) {
    this.time = fields.fireTime.instant;
  }

  /** The same reminder at another time. */
  postponed(fireTime: DateTime): ItemReminder {
    // The trigger stays, and with it the id. The mark makes `reading` and `begin` go by the item's
    // start.
    return new ItemReminder({ ...this.fields, fireTime, isLate: true });
  }

  get id(): string {
    const { kind, item, occurrence, reminder } = this.fields;
    // `contentNow` of the source reads the start back from the second to last part between bars,
    // so the trigger's text must not contain a bar.
    const occasion = occasionId(kind, familyOf(occurrence.id), item.deviceStart(occurrence.start));
    return occasion + idOf(reminder.trigger);
  }

  get reading(): number | null {
    const { item, reminder, fireTime, isLate } = this.fields;
    // A trigger with a time of its own goes by the kind of that time, a relative or late one by
    // the item: a meeting with a start zone is tied to its instant, a whole day follows the
    // device's clock.
    const isTied =
      reminder.trigger.absoluteTime && !isLate
        ? fireTime.kind !== 'wall'
        : !item.allDay && Boolean(item.startTimezone);
    return isTied ? null : fireTime.reading;
  }

  /**
   * `contentNow` takes the family from this and prefers the occurrence with this id when several
   * fit.
   */
  get payload(): string {
    return this.fields.occurrence.id;
  }

  get isContinuous(): boolean {
    return this.fields.reminder.continuous;
  }

  get title(): string {
    const { item, occurrence, clock } = this.fields;
    return item.displayTitle(clock.today.year, occurrence.start);
  }

  get body(): string {
    const { item, occurrence } = this.fields;
    const start = item.deviceStart(occurrence.start);
    const end = item.deviceEnd(occurrence.end);
    const elsewhere = start && clocksElsewhere(item, { start, end, allDay: item.allDay }, occurrence)?.start;
    // Missing or empty parts drop out, so no dot is left over. With neither part the body is
    // empty.
    return [elsewhere, item.location].filter(Boolean).join(' · ');
  }

  get begin(): RemindedTime | null {
    const { item, occurrence, reminder, isLate } = this.fields;
    const start = item.deviceStart(occurrence.start);
    if (!start) return null;
    const isTied = !item.allDay && Boolean(item.startTimezone);
    // A late reminder comes at the start, so it does not speak of the end even if its trigger
    // does.
    const isEnd = reminder.trigger.type === 'beforeEnd' && !isLate;
    // A todo goes on until it is done.
    return {
      time: start.instant,
      reading: isTied ? null : start.reading,
      isAllDay: item.allDay,
      length: item instanceof TodoItem && !isEnd ? null : this.length(start),
      ...(isEnd && { isEnd }),
    };
  }

  get isLate(): boolean {
    return this.fields.isLate ?? false;
  }

  get isHidden(): boolean {
    return isHidden(this.fields.item, this.fields.calendars);
  }

  get ruleSet(): number {
    const times = this.fields.rules.map(({ trigger }) => idOf(trigger));
    // Sorted, so the same triggers in another order give the same number.
    return textHash(times.sort().join(' '));
  }

  get item(): RemindedItem | null {
    const { kind, item } = this.fields;
    if (kind !== 'event' && kind !== 'todo') return null;
    if (item instanceof CalendarEvent && !this.isInCloud(item)) return null;
    // An event with a `milestoneSourceId` goes under that id in place of its own.
    const milestoneOf = item instanceof CalendarEvent ? item.milestoneSourceId : null;
    return {
      clientId: milestoneOf ?? item.id,
      type: kind,
      remoteId: item.remoteId,
      ...(item instanceof CalendarEvent && { calendarId: item.categoryId }),
      description: item.description ?? '',
      timezone: item.startTimezone ?? '',
      version: item.updatedAt?.toIso() ?? '',
    };
  }

  /** Whether the cloud may hear of the event: what belongs to an outside calendar is nobody else's business. */
  private isInCloud({ categoryId }: CalendarEvent): boolean {
    const calendar = this.fields.calendars.findCalendarCategory(categoryId);
    return calendar !== null && isBuiltInAccountId(calendar.accountId);
  }

  private length(start: DateTime): number {
    const { item, occurrence } = this.fields;
    const end = item.deviceEnd(occurrence.end) ?? start;
    // The last day of a whole-day item counts: equal start and end give (0 + 1) days, 86,400,000
    // ms. From 10:00 to 12:00 gives 7,200,000 ms, and a timed item without an end gives 0.
    return item.allDay ? (end.daysSince(start) + 1) * dayMs : end.since(start) / microsPerMillisecond;
  }
}

/** Whether the calendar of an item is hidden. One that is not known hides nothing: it may only have failed to load. */
export function isHidden(item: AgendaItem, calendars: Calendars): boolean {
  return (
    item instanceof CalendarEvent && calendars.findCalendarCategory(item.categoryId)?.isEnabled === false
  );
}

/**
 * Offsets are in microseconds: ten minutes before the start is `beforeStart:600000000`. Reminders
 * already planned are found again by this text, so another form of it would no longer match them.
 */
function idOf({ type, offset, absoluteTime }: ReminderTrigger): string {
  return `${type}:${absoluteTime?.toIso() ?? offset}`;
}
