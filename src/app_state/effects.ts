import type { SyncEntityType, SyncOperationType } from './enumerations.ts';
import { ServiceKey } from './services.ts';

/** A change of the user's that is stored, or a deletion that is about to be. */
export interface RecordChange {
  readonly kind: SyncEntityType;
  readonly operation: SyncOperationType;
  /** As it is now; a deleted record as it was. */
  readonly record: object;
  /** As it was before an update: outside calendars are sent only what differs. */
  readonly previous?: object;
  /** Of a deleted calendar: its events by their cloud ids, which the cloud deletes with it. */
  readonly deletedEventRemoteIds?: readonly string[];
}

/** What follows a change in a store, done by folders that the store does not know. */
export interface ChangeEffects {
  /** Queues changes for the cloud or the calendar's own server. Resolves when the queue is stored, else fails. */
  queue(changes: readonly RecordChange[]): Promise<void>;
  /** Takes back what waits for outside calendars that are deleted on this device. */
  cancelCalendarSyncTasks(accountId: string, categoryIds: readonly string[]): Promise<void>;
  /** Plans the reminders of these items anew; what the store no longer holds loses its own. */
  planReminders(kind: 'event' | 'todo', ids: readonly string[]): void;
  /** Redraws the widgets that show records of this kind. */
  redrawWidgets(kind: SyncEntityType): void;
}

export const noEffects: ChangeEffects = {
  async queue() {},
  async cancelCalendarSyncTasks() {},
  planReminders() {},
  redrawWidgets() {},
};

export const changeEffectsKey = new ServiceKey<ChangeEffects>('changeEffects');
