import type { Cancel } from '../base/time/clock.ts';
import type { SqlError } from '../platform/sqlite.ts';
import type { SyncEntityType, SyncOperationType } from './enumerations.ts';
import { ServiceKey, type Services } from './services.ts';

/**
 * A change of one record by the user. It is told once it is stored; only the deletion of a calendar is told before, and
 * each start completes one that was begun.
 */
export interface RecordChange {
  readonly kind: SyncEntityType;
  readonly operation: SyncOperationType;
  /** Identifies the record among those of its kind, also when it is deleted. */
  readonly id: string;
  /** The record after the change; a deleted one as it was last. */
  readonly record: object;
  /**
   * The record before the change, null for a new one. The merge with another device sees by it what the user has
   * changed, and outside calendars are sent only what differs.
   */
  readonly previous: object | null;
  /** Only for a deleted calendar: the cloud ids of its events, which the cloud deletes with it. */
  readonly deletedEventRemoteIds?: readonly string[];
}

/** A record before and after a change. `before` is null for a new one, `after` for a deleted one. */
export interface StoredChange {
  readonly before: object | null;
  readonly after: object | null;
}

/** Undoes a change, but keeps what was changed in its records since. */
export type TakeBack = () => Promise<unknown>;

/** What has to follow a change in a store. It is done by folders that the store does not know. */
export interface ChangeEffects {
  /**
   * Queues changes for the cloud or the calendar's own server. Resolves when none can be lost any more, else fails: a
   * saved record says in its row that it is unsent, but a deletion has to be stored in the queue. Deletions that nobody
   * was told of are told again at the next start; so whoever queues them joins before the stores are loaded.
   */
  queue(changes: readonly RecordChange[]): Promise<void>;
  /** Drops queued changes for outside calendars that are being deleted on this device. */
  cancelCalendarSyncTasks(accountId: string, categoryIds: readonly string[]): Promise<void>;
  /** Plans the reminders of these items anew, and removes those of items that are gone. */
  planReminders(kind: SyncEntityType, ids: readonly string[]): void;
  /** Tells which records the user has changed together, on this device. */
  stored(kind: SyncEntityType, changes: readonly StoredChange[], takeBack: TakeBack): void;
  /** Redraws the widgets that show records of this kind. */
  redrawWidgets(kind: SyncEntityType): void;
  /** Told of each change on its way to the disk, so that a window does not close before it is there. */
  saving(change: Promise<unknown>): void;
  /**
   * Tells the user that a store could not save, or not read what it was to change. Whoever made the change says nothing
   * of it, unless it knows more.
   */
  writeFailed(store: string, error: SqlError): void;
}

export const noEffects: ChangeEffects = {
  async queue() {},
  async cancelCalendarSyncTasks() {},
  planReminders() {},
  stored() {},
  redrawWidgets() {},
  saving() {},
  writeFailed() {},
};

/**
 * Passes each call of a store on to all who have joined: reminders, queue, outside calendars and widgets. They may join
 * before or after the stores start.
 */
export class JoinedEffects implements ChangeEffects {
  private readonly joined = new Set<Partial<ChangeEffects>>();
  private appWorks = 0;

  /** The result ends the joining. */
  join(effects: Partial<ChangeEffects>): Cancel {
    this.joined.add(effects);
    return () => this.joined.delete(effects);
  }

  /** Fails as soon as one of those who have joined does. */
  async queue(changes: readonly RecordChange[]): Promise<void> {
    for (const effects of this.joined) if (effects.queue) await effects.queue(changes);
  }

  async cancelCalendarSyncTasks(accountId: string, categoryIds: readonly string[]): Promise<void> {
    for (const effects of this.joined) await effects.cancelCalendarSyncTasks?.(accountId, categoryIds);
  }

  planReminders(kind: SyncEntityType, ids: readonly string[]): void {
    this.tellAll(effects => effects.planReminders?.(kind, ids));
  }

  /** Runs work whose changes count as the app's own: nobody is told that the user has made them. */
  async byApp<T>(work: () => Promise<T>): Promise<T> {
    this.appWorks++;
    try {
      return await work();
    } finally {
      this.appWorks--;
    }
  }

  stored(kind: SyncEntityType, changes: readonly StoredChange[], takeBack: TakeBack): void {
    if (this.appWorks > 0) return;
    this.tellAll(effects => effects.stored?.(kind, changes, takeBack));
  }

  redrawWidgets(kind: SyncEntityType): void {
    this.tellAll(effects => effects.redrawWidgets?.(kind));
  }

  saving(change: Promise<unknown>): void {
    this.tellAll(effects => effects.saving?.(change));
  }

  writeFailed(store: string, error: SqlError): void {
    console.error(`[${store}]`, error);
    this.tellAll(effects => effects.writeFailed?.(store, error));
  }

  /**
   * Calls all who have joined. The change is stored by now, so one that fails costs neither the change nor the others.
   */
  private tellAll(call: (effects: Partial<ChangeEffects>) => void): void {
    for (const effects of this.joined) {
      try {
        call(effects);
      } catch (error) {
        console.error('[ChangeEffects]', error);
      }
    }
  }
}

export const changeEffectsKey = new ServiceKey<JoinedEffects>('changeEffects');

/** Fetches the code that a change needs. The window does not close before it is there, or the change would be lost. */
export function fetchForChange<T>(services: Services, fetch: () => Promise<T>): Promise<T> {
  const files = fetch();
  services.get(changeEffectsKey).saving(files);
  return files;
}
