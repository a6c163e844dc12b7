import { ServiceKey } from '../../app_state/services.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import type { TrackingLink } from './tracking_link.ts';

/** A tracker's record in its row form. */
export interface TodoTrackingRecord extends JsonObject {
  /** Names the day of the todo to which the record belongs. Each day has one record at most. */
  readonly todo_occurrence_key: string;
}

export interface TrackedTick {
  readonly link: TrackingLink;
  /** The start of the todo's day, as its own zone has it. */
  readonly day: DateTime;
  readonly isCompleting: boolean;
  /** Where the question for a value opens. */
  readonly anchor?: Anchor | undefined;
}

/** A day of a series before and after a move. */
export type MovedDay = readonly [from: DateTime, to: DateTime];

/** What todos ask of the trackers. */
export interface TodoTrackers {
  /** What a tick records, perhaps after asking for a value. Null: nothing. */
  recordForTick(tick: TrackedTick): Promise<TodoTrackingRecord | null | 'cancelled'>;
  /** Creates the tracker item of a link when there is none yet. */
  ensureTrackerForTodoLink(link: TrackingLink): Promise<void>;
  /**
   * Ties the records of a linked series to its done days again once these have moved. The records keep their own dates.
   */
  moveTodoRecords(link: TrackingLink, days: readonly MovedDay[]): Promise<void>;
  /**
   * Writes or removes the record that a tick asks for. The same tick may come twice, and comes again after a failure.
   * Must not wait for a change of a todo.
   */
  applyTodoTrackingRecord(record: TodoTrackingRecord): Promise<void>;
}

export const todoTrackersKey = new ServiceKey<TodoTrackers>('todoTrackers');
