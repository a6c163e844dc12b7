import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { Listenable } from '../../base/change/change_notifier.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { firstCalendarYear, lastCalendarYear } from '../../calendar_core/days/calendar_dates.ts';
import { recurrenceExpanderKey } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { familyOf } from '../../events/series/series_family.ts';
import { buildAnniversaryEntries, buildAnniversaryEntry } from '../../events/special_days/anniversaries.ts';
import { buildBirthdayEntries, buildBirthdayEntry } from '../../events/special_days/birthdays.ts';
import { withChangedDays } from '../../events/special_days/changed_days.ts';
import { buildCountdownEntries, buildCountdownEntry } from '../../events/special_days/countdowns.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { dayChangesKey } from '../../storage/day_changes.ts';
import type { SpecialDayKind } from '../form/special_day_kind.ts';
import { anniversaryCard, anniversaryDetail } from './texts/anniversary_texts.ts';
import { birthdayCard, birthdayDetail } from './texts/birthday_texts.ts';
import { countdownCard, countdownDetail } from './texts/countdown_texts.ts';
import type { SpecialDayCard, SpecialDayDetail } from './texts/special_day_texts.ts';

/**
 * Notifies when lists and details of special days may be others: also at midnight, in another time zone, and when
 * working days are announced.
 */
export function specialDayChanges(services: Services): Listenable {
  const [first, last] = [DateTime.wall(firstCalendarYear, 1, 1), DateTime.wall(lastCalendarYear, 12, 31)];
  return services.get(dayChangesKey).ofDays(first, last);
}

/** All special days of a kind, as they are listed. */
export function specialDaysOf(services: Services, kind: SpecialDayKind): readonly SpecialDayCard[] {
  const { events } = services.get(eventManagerKey);
  const { today } = services.get(deviceKey).clock;
  switch (kind) {
    case 'birthday':
      return buildBirthdayEntries(events, today).map(entry => birthdayCard(entry, today));
    case 'anniversary':
      return buildAnniversaryEntries(events, today).map(entry => anniversaryCard(entry, today));
    case 'countdown':
      return buildCountdownEntries(events, today, services.get(recurrenceExpanderKey)).map(entry =>
        countdownCard(entry, today),
      );
  }
}

/**
 * What there is to read of a special day. The id may be that of one of its days or milestones. Null when it is gone, or
 * returns no more.
 */
export function findSpecialDay(services: Services, id: string): SpecialDayDetail | null {
  const events = services.get(eventManagerKey);
  const { today } = services.get(deviceKey).clock;
  const stored = events.getEvent(events.seriesIdOf(id));
  const item = stored && withChangedDays(stored, events.events);
  switch (item?.specialData?.type) {
    case 'birthday': {
      const entry = buildBirthdayEntry(item, today);
      return entry && birthdayDetail(entry, today);
    }
    case 'anniversary': {
      const entry = buildAnniversaryEntry(item, today);
      const opened = events.getEvent(id);
      const family = familyOf(item.id);
      const parts = events.events.filter(
        event => event.id.startsWith(family) && familyOf(event.id) === family,
      );
      if (!entry || !opened?.start || opened.milestoneDays === null) {
        return entry && anniversaryDetail(entry, today, parts);
      }
      const { start: nextDate } = opened;
      const daysLeft = nextDate.daysSince(today);
      return anniversaryDetail({ item, nextDate, daysLeft, years: 0, milestone: opened }, today, parts);
    }
    case 'countdown': {
      const entry = buildCountdownEntry(item, today, services.get(recurrenceExpanderKey));
      return entry && countdownDetail(entry);
    }
    default:
      return null;
  }
}

/**
 * All series that make up a special day. One that was changed from some day on has several, of which its list shows
 * one.
 */
export function seriesOfSpecialDay(
  services: Services,
  { id, specialData }: CalendarEvent,
): readonly CalendarEvent[] {
  const kind = specialData?.type ?? 'none';
  const listed = new Set(kind === 'none' ? [] : specialDaysOf(services, kind).map(({ item }) => item.id));
  const isPart = (event: CalendarEvent) =>
    familyOf(event.id) === familyOf(id) && event.specialData?.type === kind && !listed.has(event.id);
  return services.get(eventManagerKey).events.filter(event => event.id === id || isPart(event));
}
