import type { DayStore } from '../../app_state/data_store.ts';
import type { ChangeEffects } from '../../app_state/effects.ts';
import { ServiceKey } from '../../app_state/services.ts';
import type { UsageEvents } from '../../app_state/usage_events.ts';
import { Debouncer } from '../../base/async/debouncer.ts';
import { inTurns } from '../../base/async/in_turns.ts';
import { RevisionCounter } from '../../base/change/change_notifier.ts';
import type { Clock } from '../../base/time/clock.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { DayChanges } from '../../storage/day_changes.ts';
import { deletedIds, savedItems } from '../../storage/item_edit.ts';
import { type RecordKind, RecordStore } from '../../storage/record_store.ts';
import type { CategoryEvents } from '../calendars/category_events.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import { newRecord } from '../model/sync_record.ts';
import { withEdits } from '../operations/edited_fields.ts';
import { seriesWithoutReplaced } from '../series/detached_exceptions.ts';
import { exDatesWith } from '../series/exclusion_dates.ts';
import { changedDays } from './changed_days.ts';
import type { EventStorage } from './event_database.ts';
import { type ChangeOptions, type EventChange, EventEdit } from './event_edit.ts';
import { EventIndex } from './event_index.ts';
import { refuseMissingCalendars } from './missing_calendar_error.ts';
import { type EventCalendars, queuedChanges, unsentMarks } from './queueable_events.ts';
import { recordUsage } from './record_usage.ts';
import { withSyncState } from './with_sync_state.ts';

export interface EventManagerNeeds {
  /** Null: the events are only in memory. */
  readonly storage: EventStorage | null;
  /** Told which days of the calendar have changed. */
  readonly changes: DayChanges;
  readonly calendars: EventCalendars;
  readonly clock: Clock;
  readonly effects: ChangeEffects;
  readonly usage: UsageEvents;
}

interface ImportOptions extends ChangeOptions {
  /** The calendar that takes them all. */
  readonly categoryId?: string | undefined;
  /** How events that are there already change, by their ids. */
  readonly changes?: ReadonlyMap<string, (event: CalendarEvent) => CalendarEvent>;
}

interface DeleteOptions extends ChangeOptions {
  /** Asked before each event. Once it says yes, the call fails, and what was deleted until then stays deleted. */
  readonly isCancelled?: (() => boolean) | undefined;
}

/** The start of the app has more urgent things to do than to plan all reminders. */
const reminderDelay = 6000;

/**
 * All events of the user. Changes run one after the other, each on the events as they are stored then. Memory follows
 * once the database has them: a change that cannot be stored fails and changes nothing.
 */
export class EventManager extends EventIndex implements CategoryEvents, DayStore {
  readonly label = 'EventManager';
  readonly contents = { 'events.db': '日程' };
  /** Rises 300 ms after the last change, for lists that are built anew as a whole. */
  readonly revision = new RevisionCounter();
  protected readonly store: RecordStore<EventEdit>;
  private readonly bumpRevision: Debouncer;

  constructor(private readonly needs: EventManagerNeeds) {
    super();
    this.bumpRevision = new Debouncer(needs.clock, 300, () => this.revision.increment());
    this.store = new RecordStore(this.kind(), { effects: needs.effects, days: needs.changes });
  }

  get detached(): boolean {
    return this.needs.storage === null;
  }

  async loadDays(firstDay: DateTime, lastDay: DateTime): Promise<void> {
    const { storage, changes } = this.needs;
    const days = storage ? await this.readDays(storage, firstDay, lastDay) : [];
    if (days.length > 0) changes.report(days);
  }

  addEvent(event: CalendarEvent, options?: ChangeOptions): Promise<void> {
    return this.change(edit => edit.addEvent(event, options));
  }

  /** Gives the event as it is now stored; null when there was none to change. */
  saveEvent(
    id: string,
    change: (event: CalendarEvent) => CalendarEvent,
    options?: ChangeOptions,
  ): Promise<CalendarEvent | null> {
    return this.change(edit => edit.saveEvent(id, change, options));
  }

  deleteEvent(id: string, options?: ChangeOptions): Promise<void> {
    return this.change(edit => edit.deleteEvent(id, options));
  }

  /** Makes changes that belong together: all are stored or none. `work` must not wait for another change. */
  change<T>(work: (edit: EventEdit) => T | Promise<T>): Promise<T> {
    return this.store.change(edit => {
      edit.isCounted = true;
      return work(edit);
    });
  }

  /**
   * Stores imported events. New ones are sent to where the calendar belongs, those that are replaced are not. A series
   * that is there already leaves out the days for which changed ones come. Gives what `takeBack` needs.
   */
  async addEventList(
    events: readonly CalendarEvent[],
    { categoryId, changes = new Map(), ...options }: ImportOptions = {},
  ): Promise<readonly EventChange[]> {
    const added = categoryId ? events.map(event => event.copyWith({ categoryId })) : events;
    return this.store.change(async edit => {
      await inTurns(changes, ([id, change]) => edit.saveEvent(id, change, options));
      for (const { id, exDates } of seriesWithoutReplaced(this.events, added)) {
        edit.saveEvent(
          id,
          series => series.copyWith({ exDates: exDatesWith(series, ...(exDates ?? [])) }),
          options,
        );
      }
      await inTurns(added, event => edit.addEvent(event, options));
      return edit.changes;
    });
  }

  /** Takes an import back. Events that the user has changed since then stay. */
  async takeBack(changes: readonly EventChange[]): Promise<void> {
    await this.store.change(edit =>
      inTurns(changes, ({ id, before, after }) => {
        const event = edit.getEvent(id);
        if (event?.updatedAt?.instant !== after?.updatedAt?.instant) return;
        if (before) edit.saveEvent(id, now => withSyncState(before, now));
        else edit.deleteEvent(id);
      }),
    );
  }

  async deleteEvents(ids: readonly string[], { isCancelled, ...options }: DeleteOptions = {}): Promise<void> {
    let cancelled = false;
    await this.store.change(edit =>
      inTurns(ids, id => {
        cancelled ||= isCancelled?.() === true;
        if (!cancelled) edit.deleteEvent(id, options);
      }),
    );
    if (cancelled) throw new Error('账号已变化，清理进度已保留');
  }

  async deleteEventsOfCategory(
    categoryId: string,
    isMeant: (event: CalendarEvent) => boolean = () => true,
  ): Promise<void> {
    await this.store.change(edit =>
      inTurns(this.eventsOfCategory(categoryId).filter(isMeant), ({ id }) =>
        edit.deleteEvent(id, { sync: false }),
      ),
    );
  }

  async moveEventsToCategory(
    fromId: string,
    toId: string,
    isMeant: (event: CalendarEvent) => boolean = () => true,
  ): Promise<void> {
    await this.store.change(edit =>
      inTurns(this.eventsOfCategory(fromId).filter(isMeant), ({ id }) =>
        edit.saveEvent(id, event => event.copyWith({ categoryId: toId }), { touch: false }),
      ),
    );
  }

  /** Stores what the cloud or the server of a calendar has answered. Nothing that is shown changes by it. */
  async applySyncStates(answered: readonly CalendarEvent[]): Promise<void> {
    await this.store.run(async () => {
      const changed = answered.flatMap(answer => {
        const event = this.stored(answer.id);
        return event && !event.isDraft ? withSyncState(event, answer) : [];
      });
      if (changed.length > 0) await this.needs.storage?.write(changed, []);
      for (const event of changed) this.updateIndex(event.id, event);
    });
  }

  private kind(): RecordKind<EventEdit> {
    const { storage, calendars, clock, usage } = this.needs;
    return {
      kind: 'event',
      label: this.label,
      untold: storage?.untold ?? null,
      read: () => this.read(),
      newEdit: () => new EventEdit(this.stored, event => unsentMarks(calendars, event), clock.now),
      changesToTell: ({ lastingChanges }) => queuedChanges(calendars, lastingChanges),
      write: async ({ changes, lastingChanges }, statements) => {
        if (!storage) return;
        refuseMissingCalendars(calendars, changes);
        if (lastingChanges.length === 0) return;
        await storage.write(savedItems(lastingChanges), deletedIds(lastingChanges), statements);
      },
      show: ({ changes }) => {
        this.updateItems(changes);
        this.bumpRevision.schedule();
      },
      takeBack(edit, { id, before, after }) {
        if (!before) edit.deleteEvent(id);
        else if (!after) edit.addEvent(before.copyWith(newRecord));
        else edit.saveEvent(id, event => withEdits(event, after, before));
      },
      changedDays: ({ changes }) => changedDays(changes),
      remindedIds: ({ lastingChanges }) => lastingChanges.map(({ id }) => id),
      isOnWidgets: ({ lastingChanges }) => lastingChanges.length > 0,
      count: ({ isCounted, lastingChanges }) => {
        if (!isCounted) return;
        for (const change of lastingChanges) if (change.sync) recordUsage(usage, change);
      },
    };
  }

  private async read(): Promise<void> {
    const { storage, changes, clock, effects } = this.needs;
    if (!storage) return;
    changes.report(await this.readAll(storage));
    this.revision.increment();
    clock.after(reminderDelay, () =>
      effects.planReminders(
        'event',
        this.events.map(({ id }) => id),
      ),
    );
  }
}

export const eventManagerKey = new ServiceKey<EventManager>('eventManager');
