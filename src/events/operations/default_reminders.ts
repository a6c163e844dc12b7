import { deviceKey } from '../../app_state/device_services.ts';
import { ReminderAction } from '../../app_state/enumerations.ts';
import type { Services } from '../../app_state/services.ts';
import { type AppSettings, appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { parseInteger } from '../../base/text/stored_values.ts';
import type { Clock } from '../../base/time/clock.ts';
import { type Duration, microsPerHour, microsPerMinute } from '../../base/time/duration.ts';
import { zonedWallTimeToUtc } from '../../calendar_core/time/zone_conversion.ts';
import type { CalendarItem } from '../model/calendar_item.ts';
import { EventReminder, ReminderTrigger } from '../model/event_reminder.ts';
import { mergeReminderTriggers } from '../model/merge_reminders.ts';
import type { SeriesItem } from '../series/series_item.ts';

type Reminders = readonly EventReminder[];

const usualMinutes = 10;
const noReminder = -1;

/** A reminder at this hour, so many days before an all-day item. */
export function allDayReminderAt(days: number, hour: number): ReminderTrigger {
  return days === 0
    ? ReminderTrigger.relative('afterStart', hour * microsPerHour)
    : ReminderTrigger.relative('beforeStart', (days * 24 - hour) * microsPerHour);
}

const atStart = ReminderTrigger.relative('beforeStart', 0);

type Dates = Pick<
  CalendarItem,
  'start' | 'startTimezone' | 'startTimezoneDefinition' | 'allDay' | 'recurrence'
>;

/**
 * The reminders of a new item whose user has chosen none. Ten minutes before something that starts in five would never
 * ring: it rings at the start.
 */
export function usualReminders(
  { settings, clock }: { readonly settings: AppSettings; readonly clock: Clock },
  { start, startTimezone, startTimezoneDefinition, allDay, recurrence }: Dates,
): Reminders {
  if (!start) return [];
  const usual = defaultReminders(settings, allDay);
  if (allDay || recurrence) return usual;
  const wait = zonedWallTimeToUtc(start, startTimezone, startTimezoneDefinition).since(clock.now);
  return usual.map(reminder =>
    wait > 0 && reminder.trigger.offset >= wait ? new EventReminder({ trigger: atStart }) : reminder,
  );
}

/** Gives the usual reminders to an item that is made without its form. One that has no date yet gets them with it. */
export function withUsualReminders<Item extends SeriesItem<Item>>(services: Services, item: Item): Item {
  if (item.reminders || !item.start) return item;
  const needs = { settings: services.get(appSettingsKey), clock: services.get(deviceKey).clock };
  return item.copyWith({ reminders: usualReminders(needs, item) });
}

/** The item with a single reminder, at its start. One without reminders stays so. */
export function remindedAtStart<Item extends SeriesItem<Item>>(item: Item): Item {
  return item.reminders?.length
    ? item.copyWith({ reminders: [new EventReminder({ trigger: atStart })] })
    : item;
}

/**
 * Fits reminders to an item that was changed without its form. With its first date it gets those of a new item, if it
 * has none; when it changes between whole days and times, the default ones replace those that it has. What the change
 * itself has set stays.
 */
export function withFittingReminders<Item extends SeriesItem<Item>>(
  services: Services,
  before: SeriesItem<unknown>,
  item: Item,
): Item {
  const { reminders, allDay } = item;
  if (reminders !== before.reminders) return item;
  if (!before.start) {
    return reminders?.length ? item : withUsualReminders(services, item.copyWith({ reminders: null }));
  }
  if (allDay === before.allDay || !reminders?.length) return item;
  const settings = services.get(appSettingsKey);
  return item.copyWith({ reminders: replaceByDefaults(settings, reminders, allDay) });
}

/** The reminders that a new item begins with: as the user has set it, or as they chose last. */
export function defaultReminders(settings: AppSettings, allDay: boolean): Reminders {
  const trigger = allDay ? defaultAllDayTrigger(settings) : defaultTimedTrigger(settings);
  return trigger ? [new EventReminder({ trigger })] : [];
}

/**
 * The default reminders for an item that changes between whole days and times. Whether the present ones ring on, and
 * the like, stays.
 */
export function replaceByDefaults(settings: AppSettings, reminders: Reminders, allDay: boolean): Reminders {
  const defaults = defaultReminders(settings, allDay).map(({ trigger, action }) => ({
    trigger: trigger.toJson(),
    action: ReminderAction.indexOf(action),
  }));
  return mergeReminderTriggers(reminders, defaults) ?? [];
}

/** Remembers for the next new item the reminder that rings first; none is a choice too. */
export function rememberReminders(settings: AppSettings, reminders: Reminders, allDay: boolean): void {
  const [trigger] = reminders.map(reminder => reminder.trigger).toSorted((a, b) => leadOf(b) - leadOf(a));
  if (allDay) {
    const days = trigger && daysBefore(trigger);
    settings.change({
      lastReminderMinutesFullDay: trigger ? null : noReminder,
      ...(days !== undefined && { lastAllDayReminderDaysBefore: days }),
    });
  } else if (!trigger) {
    settings.change({ lastReminderMinutesNormal: noReminder });
  } else if (trigger.type === 'beforeStart') {
    settings.change({ lastReminderMinutesNormal: Math.floor(trigger.offset / microsPerMinute) });
  }
}

/** How long before the start it rings; the least for what is told about the end, or at a time of its own. */
function leadOf({ type, offset }: ReminderTrigger): Duration {
  if (type === 'beforeStart') return offset;
  return type === 'afterStart' ? -offset : Number.MIN_SAFE_INTEGER;
}

function defaultTimedTrigger({
  formReminderMode,
  lastReminderMinutesNormal,
}: AppSettings): ReminderTrigger | null {
  if (formReminderMode === 'none') return null;
  const chosen = formReminderMode === '__last__' ? lastReminderMinutesNormal : parseInteger(formReminderMode);
  const minutes = chosen ?? usualMinutes;
  return minutes < 0 ? null : ReminderTrigger.relative('beforeStart', minutes * microsPerMinute);
}

function defaultAllDayTrigger(settings: AppSettings): ReminderTrigger | null {
  const { formReminderModeAllDay: mode, allDayReminderHour } = settings;
  const isLast = mode === '__last__';
  const isNone = isLast ? (settings.lastReminderMinutesFullDay ?? 0) < 0 : mode === 'none';
  if (isNone) return null;
  // "7d", in older files "d7"; "same_day" is none of them.
  const days = isLast ? settings.lastAllDayReminderDaysBefore : parseInteger(mode.replaceAll('d', ''));
  return allDayReminderAt(days ?? 0, allDayReminderHour);
}

function daysBefore({ type, offset }: ReminderTrigger): number | undefined {
  if (type === 'afterStart') return 0;
  const hours = Math.floor(offset / microsPerHour);
  return type === 'beforeStart' && hours > 0 ? Math.ceil(hours / 24) : undefined;
}
