import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { type AppSettings, appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { Clock } from '../../base/time/clock.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { microsPerHour, microsPerMillisecond } from '../../base/time/duration.ts';
import { itemDuration } from '../../calendar_core/recurrence/occurrence_times.ts';
import {
  type RecurrenceExpander,
  recurrenceExpanderKey,
} from '../../calendar_core/recurrence/recurrence_expander.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { type EventReminder, ReminderTrigger } from '../../events/model/event_reminder.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import { type Occurrence, occurrencesOf } from '../../events/range/occurrences.ts';
import { familyOf } from '../../events/series/series_family.ts';
import type { PlannedReminder } from '../../platform/reminders.ts';
import { itemReminderFireTime } from './fire_time.ts';
import { ItemReminder, isHidden } from './item_reminder.ts';
import {
  isOverAtChange,
  occasionId,
  type ReminderContent,
  type ReminderPeriod,
  type ReminderSource,
} from './reminder_source.ts';

const dayMs = 86_400_000;
const atStart = ReminderTrigger.relative('beforeStart', 0);
/** Days that are looked at besides, for dates of other zones, and days on which clocks change. */
const spareDays = 2;

interface RemindingItems extends Pick<ReminderSource<AgendaItem>, 'kind' | 'whenLoaded'> {
  items(): readonly AgendaItem[];
}

interface ItemReminderNeeds extends RemindingItems {
  readonly calendars: { findCalendarCategory(id: string): CalendarCategory | null };
  readonly expander: RecurrenceExpander;
  readonly clock: Clock;
  readonly settings: Pick<AppSettings, 'allDayReminderHour'>;
}

/** `notifications.addSource(itemReminders(services, { kind: 'todo', items: () => todos.todos, whenLoaded }))` */
export function itemReminders(services: Services, items: RemindingItems): ItemReminders {
  return new ItemReminders({
    ...items,
    calendars: services.get(calendarAccountManagerKey),
    expander: services.get(recurrenceExpanderKey),
    clock: services.get(deviceKey).clock,
    settings: services.get(appSettingsKey),
  });
}

/** What events or todos remind of. */
export class ItemReminders implements ReminderSource<AgendaItem> {
  readonly kind: string;
  private kin: ReadonlyMap<string, readonly AgendaItem[]> | null = null;

  constructor(private readonly needs: ItemReminderNeeds) {
    this.kind = needs.kind;
  }

  whenLoaded(): Promise<void> {
    return this.needs.whenLoaded();
  }

  things(): readonly AgendaItem[] {
    const today = this.needs.clock.today.epochDay;
    return this.needs.items().filter(item => this.mayRing(item, today));
  }

  remindersOf(item: AgendaItem, period: ReminderPeriod): readonly ItemReminder[] {
    if (isSilent(item)) return [];
    const chosen = this.rulesOf(item).flatMap(reminder =>
      this.firingsBetween(item, reminder, period.now, period.until),
    );
    return [...chosen, ...this.lateFirings(item, period.now)];
  }

  contentNow({ id, title, body, begin, payload }: PlannedReminder): ReminderContent | null {
    const start = DateTime.parse(id.split('|').at(-2) ?? '');
    if (!start) return null;
    const family = familyOf(payload);
    const day = start.toDeviceTime().epochDay;
    const isMeant = (item: AgendaItem, occurrence: Occurrence) =>
      id.startsWith(occasionId(this.kind, family, item.deviceStart(occurrence.start)));
    const owners = this.kinOf(family)
      .filter(
        item => familyOf(item.id) === family && !isSilent(item) && !isHidden(item, this.needs.calendars),
      )
      .flatMap(item =>
        this.openOccurrences(item, day - spareDays, day + spareDays)
          .filter(occurrence => isMeant(item, occurrence))
          .map(occurrence => ({ item, occurrence })),
      );
    const owner = owners.find(({ occurrence }) => occurrence.id === payload) ?? owners[0];
    if (!owner) return null;
    const { item, occurrence } = owner;
    // The id without the mark that it got beside another one of its name.
    const ownId = id.replace(/\++$/, '');
    const reminder = this.rulesOf(item)
      .flatMap(rule => this.firingOf(item, rule, occurrence) ?? [])
      .find(firing => firing.id === ownId);
    // A reminder that the item does not have any more still rings, as it was.
    return reminder ?? { title, body, begin, payload: occurrence.id };
  }

  /**
   * All items of the family, and perhaps others. The lists are kept for a moment: after a holiday hundreds are asked
   * for at once.
   */
  private kinOf(family: string): readonly AgendaItem[] {
    if (!this.kin) {
      const kin = new Map<string, AgendaItem[]>();
      for (const item of this.needs.items()) {
        const stem = stemOf(item.id);
        const known = kin.get(stem);
        if (known) known.push(item);
        else kin.set(stem, [item]);
      }
      this.kin = kin;
      // The items may be others by then.
      queueMicrotask(() => {
        this.kin = null;
      });
    }
    return this.kin.get(stemOf(family)) ?? [];
  }

  /** Rules out the years behind, which are most of what there is. */
  private mayRing(item: AgendaItem, today: number): boolean {
    if (!item.start) return false;
    const isAhead = item.recurrence !== null || item.start.epochDay >= today - spareDays;
    return this.rulesOf(item).some(({ trigger }) => isAhead || trigger.type !== 'beforeStart');
  }

  private firingsBetween(
    item: AgendaItem,
    reminder: EventReminder,
    from: number,
    until: number,
  ): ItemReminder[] {
    return this.remindingOccurrences(item, reminder.trigger, from, until).flatMap(occurrence => {
      const firing = this.firingOf(item, reminder, occurrence);
      return firing && firing.time >= from && firing.time < until ? firing : [];
    });
  }

  /**
   * Reminders that come as their item begins: all its moments were over when it got its time, and what has a time still
   * to come is told.
   */
  private lateFirings(item: AgendaItem, now: number): readonly ItemReminder[] {
    // A reminder at a time of its own belongs to no day of a series.
    const rules = this.rulesOf(item).filter(({ trigger }) => !item.recurrence || !trigger.absoluteTime);
    // Festivals never get another date.
    if (rules.length === 0 || !item.start || !item.updatedAt) return [];
    const changedAt = Math.min(item.updatedAt.instant, now);
    const leads = rules.map(({ trigger }) =>
      trigger.absoluteTime ? Number.POSITIVE_INFINITY : trigger.offset,
    );
    const latestStart = changedAt + Math.max(...leads) / microsPerMillisecond;
    const [first, last] = [Math.floor(now / dayMs) - spareDays, Math.floor(latestStart / dayMs) + spareDays];
    // This rules out most items.
    if (last < first || item.start.epochDay > last) return [];
    return this.openOccurrences(item, first, last).flatMap(occurrence => {
      const moments = rules.flatMap(rule => this.firingOf(item, rule, occurrence) ?? []);
      const latest = moments.toSorted((a, b) => b.time - a.time)[0];
      if (!latest || !isOverAtChange(latest.time, changedAt, now)) return [];
      const time = this.lateTime(item, occurrence);
      return time && time.instant > now ? latest.postponed(time) : [];
    });
  }

  /**
   * When a late reminder comes. For a whole day it is the usual hour. Once that is over it stays silent: whoever writes the
   * item then is looking at it.
   */
  private lateTime(item: AgendaItem, { start, end }: Occurrence): DateTime | null {
    const begin = itemReminderFireTime(item, atStart, start, end);
    return begin && item.allDay ? begin.add(this.needs.settings.allDayReminderHour * microsPerHour) : begin;
  }

  private firingOf(item: AgendaItem, reminder: EventReminder, occurrence: Occurrence): ItemReminder | null {
    const { kind } = this;
    const { clock, calendars } = this.needs;
    const fireTime = itemReminderFireTime(item, reminder.trigger, occurrence.start, occurrence.end);
    const rules = this.rulesOf(item);
    return (
      fireTime && new ItemReminder({ kind, item, occurrence, reminder, rules, fireTime, clock, calendars })
    );
  }

  /** The occurrences of which the reminder may ring in this time. */
  private remindingOccurrences(
    item: AgendaItem,
    { type, offset, absoluteTime }: ReminderTrigger,
    from: number,
    until: number,
  ): readonly Occurrence[] {
    if (absoluteTime) {
      // Rings once for the whole series, in the name of the day that follows.
      const { epochDay } = absoluteTime.toDeviceTime();
      const next = this.openOccurrences(item, epochDay, epochDay + 365).find(
        ({ start }) => !item.deviceStart(start)?.isBefore(absoluteTime),
      );
      return [next ?? item];
    }
    const length = type === 'beforeEnd' ? (itemDuration(item) ?? 0) : 0;
    const lead = ((type === 'afterStart' ? -offset : offset) - length) / microsPerMillisecond;
    const first = Math.floor((from + lead) / dayMs) - spareDays;
    const last = Math.floor((until + lead) / dayMs) + spareDays;
    const day = item.start?.epochDay ?? 0;
    // This rules out most items before anything about them is worked out.
    if (day > last || (!item.recurrence && day < first)) return [];
    return this.openOccurrences(item, first, last);
  }

  private openOccurrences(item: AgendaItem, first: number, last: number): readonly Occurrence[] {
    const occurrences = occurrencesOf(item, { first, last }, this.needs.expander);
    if (!(item instanceof TodoItem)) return occurrences;
    return occurrences.filter(({ start }) => !item.isCompletedFor(start));
  }

  private rulesOf(item: AgendaItem): readonly EventReminder[] {
    if (item instanceof TodoItem || item.reminders) return item.reminders ?? [];
    const calendar = this.needs.calendars.findCalendarCategory(item.categoryId);
    return item.effectiveReminders(calendar?.googleDefaultReminders ?? null) ?? [];
  }
}

function isSilent(item: AgendaItem): boolean {
  return item instanceof TodoItem ? item.isCompleted : item.isDraft;
}

/** What the ids of a family have in common, found faster than `familyOf` does. */
function stemOf(id: string): string {
  const end = id.search(/~|__/);
  return end < 0 ? id : id.slice(0, end);
}
