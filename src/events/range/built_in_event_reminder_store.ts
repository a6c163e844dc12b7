import type { DataStore } from '../../app_state/data_store.ts';
import { ServiceKey } from '../../app_state/services.ts';
import { RevisionCounter } from '../../base/change/change_notifier.ts';
import { readEach, readStoredObject } from '../../base/text/stored_values.ts';
import type { Duration } from '../../base/time/duration.ts';
import type { Preferences } from '../../platform/preferences.ts';
import { readPreference } from '../../platform/read_preference.ts';
import { EventReminder } from '../model/event_reminder.ts';
import { builtinDayKey, type ItemIdentity } from './builtin_day_key.ts';

export const builtInEventReminderStoreKey = new ServiceKey<BuiltInEventReminderStore>(
  'builtInEventReminderStore',
);

const preference = 'built_in_event_reminders_v1';
const none: readonly EventReminder[] = [];

/** The reminders that the user has set on festivals and solar terms. */
export class BuiltInEventReminderStore implements DataStore {
  readonly label = 'BuiltInEventReminderManager';
  readonly contents = { [preference]: '节日提醒' };
  readonly revision = new RevisionCounter();
  private reminders: ReadonlyMap<string, readonly EventReminder[]> = new Map();

  constructor(private readonly preferences: Preferences) {}

  /** Reads the reminders. Those that cannot be read are left out. */
  async load(): Promise<void> {
    const stored = readPreference(this.preferences, preference, readStoredObject) ?? {};
    this.reminders = new Map(Object.entries(stored).map(([key, list]) => [key, this.readReminders(list)]));
    this.revision.increment();
  }

  /** Nothing to do: the preferences finish their writes themselves. */
  async finishWrites(): Promise<void> {}

  /** The reminders of a festival or solar term; the same list until it changes. */
  remindersFor(item: ItemIdentity): readonly EventReminder[] {
    return this.reminders.get(builtinDayKey(item) ?? '') ?? none;
  }

  /** Stores the reminders of a festival or solar term, for every year. */
  async save(item: ItemIdentity, reminders: readonly EventReminder[]): Promise<void> {
    const key = builtinDayKey(item);
    if (key === null) throw new TypeError(`Unsupported built-in calendar event: ${item.id}`);
    const next = new Map(this.reminders);
    if (reminders.length > 0) next.set(key, reminders);
    else next.delete(key);
    const stored = [...next].map(([key, list]) => [key, list.map(reminder => reminder.toJson())]);
    await this.preferences.write({ [preference]: JSON.stringify(Object.fromEntries(stored)) });
    this.reminders = next;
    this.revision.increment();
  }

  /** How long before its day a reminder rings at most. Null when there are none. */
  maxBuiltInReminderLead(): Duration | null {
    const triggers = [...this.reminders.values()].flat().map(({ trigger }) => trigger);
    if (triggers.length === 0) return null;
    return Math.max(0, ...triggers.map(({ type, offset }) => (type === 'beforeStart' ? offset : 0)));
  }

  private readReminders(list: unknown): readonly EventReminder[] {
    const { values, unread } = readEach(Array.isArray(list) ? list : [list], EventReminder.fromJson);
    if (unread.length > 0) this.preferences.reportUnread(preference);
    return values;
  }
}
