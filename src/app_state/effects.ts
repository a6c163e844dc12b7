import type { Cancel } from '../base/time/clock.ts';
import type { SqlError } from '../platform/sqlite.ts';
import type { SyncEntityType, SyncOperationType } from './enumerations.ts';
import { ServiceKey, type Services } from './services.ts';

/** A change of the user's that is stored. Only a calendar's deletion is told before; each start ends what was begun. */
export interface RecordChange {
  readonly kind: SyncEntityType;
  readonly operation: SyncOperationType;
  /** Tells the record from others of its kind, also when it is gone. */
  readonly id: string;
  /** As it is now; a deleted record as it was. */
  readonly record: object;
  /**
   * As it was before, null for a new one. Who merges the changes of two devices sees by it what the user has changed, and
   * outside calendars are sent only what differs.
   */
  readonly previous: object | null;
  /** Of a deleted calendar: its events by their cloud ids, which the cloud deletes with it. */
  readonly deletedEventRemoteIds?: readonly string[];
}

/** Null before the record was stored, and after it is deleted. */
export interface StoredChange {
  readonly before: object | null;
  readonly after: object | null;
}

/** Stores again what was there before a change. What was changed otherwise since then stays. */
export type TakeBack = () => Promise<unknown>;

/** What follows a change in a store, done by folders that the store does not know. */
export interface ChangeEffects {
  /**
   * Queues changes for the cloud or the calendar's own server. Resolves when none can be lost any more, else fails: what
   * is saved says in its row that it is unsent, a deletion has to be stored. Deletions that nobody was told of come again
   * at the next start; who takes them joins before the stores are loaded.
   */
  queue(changes: readonly RecordChange[]): Promise<void>;
  /** Takes back what waits for outside calendars that are deleted on this device. */
  cancelCalendarSyncTasks(accountId: string, categoryIds: readonly string[]): Promise<void>;
  /** Plans the reminders of these items anew; what the store no longer holds loses its own. */
  planReminders(kind: SyncEntityType, ids: readonly string[]): void;
  /** The user has changed these together, on this device. */
  stored(kind: SyncEntityType, changes: readonly StoredChange[], takeBack: TakeBack): void;
  /** Redraws the widgets that show records of this kind. */
  redrawWidgets(kind: SyncEntityType): void;
  /** A change is on its way to the disk. A window that closes before it is there would lose it. */
  saving(change: Promise<unknown>): void;
  /**
   * A store could not save, or read what it would have changed. The user is told in one place; whoever made the change
   * only adds what it knows better.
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
 * What the stores call. Reminders, queue, outside calendars and widgets join when they start, also after the stores.
 */
export class JoinedEffects implements ChangeEffects {
  private readonly joined = new Set<Partial<ChangeEffects>>();
  private appWorks = 0;

  /** Gives what takes them out again. */
  join(effects: Partial<ChangeEffects>): Cancel {
    this.joined.add(effects);
    return () => this.joined.delete(effects);
  }

  /** Fails as soon as one of them does. */
  async queue(changes: readonly RecordChange[]): Promise<void> {
    for (const effects of this.joined) if (effects.queue) await effects.queue(changes);
  }

  async cancelCalendarSyncTasks(accountId: string, categoryIds: readonly string[]): Promise<void> {
    for (const effects of this.joined) await effects.cancelCalendarSyncTasks?.(accountId, categoryIds);
  }

  planReminders(kind: SyncEntityType, ids: readonly string[]): void {
    this.tellAll(effects => effects.planReminders?.(kind, ids));
  }

  /** For what the app brings along: nobody is told that the user has changed it. */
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

  /** The change is stored by now: one that fails costs neither it nor the others. */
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

/** Fetches the files that a change needs. A window that closes before they are there would lose it. */
export function fetchForChange<T>(services: Services, fetch: () => Promise<T>): Promise<T> {
  const files = fetch();
  services.get(changeEffectsKey).saving(files);
  return files;
}
