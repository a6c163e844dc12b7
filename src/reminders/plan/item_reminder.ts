import type { Clock } from '../../base/time/clock.ts';
import { ClockTime } from '../../base/time/clock_time.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { isBuiltInAccountId } from '../../events/calendars/built_in_calendars.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import type { EventReminder } from '../../events/model/event_reminder.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import type { Occurrence } from '../../events/range/occurrences.ts';
import { familyOf } from '../../events/series/series_family.ts';
import { describeReminder } from '../../events/texts/reminder_text.ts';
import type { RemindedItem } from '../cloud/reminded_item.ts';
import { occasionId, type SourceReminder } from './reminder_source.ts';

/** Where an event belongs to. */
interface Calendars {
  findCalendarCategory(id: string): CalendarCategory | null;
}

interface ItemReminderFields {
  readonly kind: string;
  readonly item: AgendaItem;
  readonly occurrence: Occurrence;
  readonly reminder: EventReminder;
  readonly fireTime: DateTime;
  readonly clock: Clock;
  readonly calendars: Calendars;
}

/** Of an event or a todo, or of one of its days. Most are never told, so all but the time is made when asked for. */
export class ItemReminder implements SourceReminder {
  readonly time: number;

  constructor(private readonly fields: ItemReminderFields) {
    this.time = fields.fireTime.instant;
  }

  get id(): string {
    const { kind, item, occurrence, reminder } = this.fields;
    const { type, offset, absoluteTime } = reminder.trigger;
    const occasion = occasionId(kind, familyOf(occurrence.id), item.deviceStart(occurrence.start));
    return `${occasion}${type}:${absoluteTime?.toIso() ?? offset}`;
  }

  get reading(): number | null {
    const { item, reminder, fireTime } = this.fields;
    const isTied = reminder.trigger.absoluteTime
      ? fireTime.kind !== 'wall'
      : !item.allDay && Boolean(item.startTimezone);
    return isTied ? null : fireTime.reading;
  }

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
    const { item, reminder } = this.fields;
    const { recurrence, location, description, allDay } = item;
    if (recurrence) return description ?? '';
    const lines = [`时间: ${this.timeText}  ${describeReminder(reminder.trigger, allDay)} *`];
    if (location?.trim()) lines.push(`地点: ${location}`);
    if (description?.trim()) lines.push(`备注: ${description}`);
    return lines.join('\n');
  }

  get item(): RemindedItem | null {
    const { kind, item, occurrence } = this.fields;
    if (kind !== 'event' && kind !== 'todo') return null;
    if (item instanceof CalendarEvent && !this.isInCloud(item)) return null;
    const milestoneOf = item instanceof CalendarEvent ? item.milestoneSourceId : null;
    return {
      clientId: milestoneOf ?? item.id,
      type: kind,
      remoteId: item.remoteId,
      title: this.title,
      description: item.description ?? '',
      location: item.location ?? '',
      timezone: item.startTimezone ?? '',
      start: item.deviceStart(occurrence.start)?.instant ?? null,
      allDay: item.allDay,
      version: item.updatedAt?.toIso() ?? '',
    };
  }

  /** What belongs to an outside calendar is nobody else's business. */
  private isInCloud({ categoryId }: CalendarEvent): boolean {
    const calendar = this.fields.calendars.findCalendarCategory(categoryId);
    return calendar !== null && isBuiltInAccountId(calendar.accountId);
  }

  private get timeText(): string {
    const { occurrence, fireTime, clock } = this.fields;
    const time = fireTime.toDeviceTime();
    const date = time.formatDateKey();
    const day = occurrence.start?.year === clock.today.year ? date.slice(-5) : date;
    return `${day} ${new ClockTime(time.hour, time.minute)}`;
  }
}
