import { inTurns } from '../../base/async/in_turns.ts';
import { StartOnce } from '../../base/async/start_once.ts';
import type { PlannedReminder } from '../../platform/reminders.ts';
import type { ReminderContent, ReminderPeriod, ReminderSource, SourceReminder } from './reminder_source.ts';

/** The reminders of one source, worked out once for each thing in it. */
export class KnownReminders<Thing extends object> {
  private known = new WeakMap<Thing, readonly SourceReminder[]>();
  private isReadable = false;
  private readonly loaded: StartOnce;

  constructor(private readonly source: ReminderSource<Thing>) {
    this.loaded = new StartOnce(() => source.whenLoaded());
  }

  /** Whether the source has the things that the service calls so, and they cannot be read. */
  lacks(itemType: string): boolean {
    return itemType === (this.source.itemType ?? this.source.kind) && !this.isReadable;
  }

  owns({ id }: PlannedReminder): boolean {
    return id.startsWith(`${this.source.kind}|`);
  }

  /** Everything is to be worked out anew. */
  forget(): void {
    this.known = new WeakMap();
  }

  /**
   * The reminders of all things: of each the same list as long as it is the same. Null when they cannot be read.
   * Thousands are worked out while the window draws and answers in between.
   */
  async all(period: ReminderPeriod): Promise<readonly (readonly SourceReminder[])[] | null> {
    try {
      await this.loaded.run();
      const { known } = this;
      const all: (readonly SourceReminder[])[] = [];
      const changed: Thing[] = [];
      for (const thing of this.source.things()) {
        const reminders = known.get(thing);
        if (reminders) all.push(reminders);
        else changed.push(thing);
      }
      await inTurns(changed, thing => {
        const reminders = this.remindersOf(thing, period);
        known.set(thing, reminders);
        all.push(reminders);
      });
      this.isReadable = true;
      return all;
    } catch (error) {
      console.error(`[${this.source.kind}] reminders stay as they were planned`, error);
      this.isReadable = false;
      return null;
    }
  }

  /**
   * Whether there is still what the reminder is about, at the same time. It counts as there while that cannot be read.
   */
  holds(reminder: PlannedReminder): boolean {
    return !this.isReadable || this.source.contentNow(reminder) !== null;
  }

  contentNow(reminder: PlannedReminder): ReminderContent {
    return this.source.contentNow(reminder) ?? reminder;
  }

  /** One odd item must not silence the others. */
  private remindersOf(thing: Thing, period: ReminderPeriod): readonly SourceReminder[] {
    try {
      return this.source.remindersOf(thing, period);
    } catch (error) {
      console.error(`[${this.source.kind}] a reminder is left out`, error);
      return [];
    }
  }
}
