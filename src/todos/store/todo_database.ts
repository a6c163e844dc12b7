import { TodoItem } from '../../events/model/todo_item.ts';
import type { TodoTrackingRecord } from '../../events/model/todo_trackers.ts';
import { withRepairedEnd } from '../../events/store/repair_event_end.ts';
import { runWithReopen } from '../../platform/run_with_reopen.ts';
import type { Databases, Statement } from '../../platform/sqlite.ts';
import { ItemDatabase, type ItemStorage } from '../../storage/item_database.ts';
import { creationOf } from '../../storage/table_schema.ts';
import { todoColumns, todoSchema } from './todo_schema.ts';

/** A record that waits for the trackers. */
export interface TrackingAction {
  readonly occurrence: string;
  /** The record as JSON. */
  readonly payload: string;
}

/** Keeps todos, and what their ticks have yet to write into the trackers. */
export interface TodoStorage extends ItemStorage<TodoItem> {
  /**
   * Statements that write records together with their todos. A record takes the place of an older one of the same day.
   */
  statementsFor(records: readonly TodoTrackingRecord[]): readonly Statement[];
  /** The records that wait, in the order in which they were written. */
  pendingTrackingActions(): Promise<readonly TrackingAction[]>;
  /** Removes a record that was handed over, but not one that was written anew meanwhile. */
  removeTrackingAction(action: TrackingAction): Promise<void>;
}

/** Creates the table for these records: files of this version may have been made before there were any. */
const createActions = creationOf('todo_tracking_actions', {
  occurrence: 'TEXT PRIMARY KEY',
  payload: 'TEXT NOT NULL',
});
const writeAction = 'INSERT OR REPLACE INTO todo_tracking_actions (occurrence, payload) VALUES (?, ?)';
const readActions = 'SELECT occurrence, payload FROM todo_tracking_actions ORDER BY rowid';
const deleteAction = 'DELETE FROM todo_tracking_actions WHERE occurrence = ? AND payload = ?';

/** The file todos.db: a row for each todo, and one for each record that waits for the trackers. */
export class TodoDatabase extends ItemDatabase<TodoItem> implements TodoStorage {
  constructor(databases: Databases) {
    super(databases, {
      kind: 'todo',
      name: 'todos',
      schema: todoSchema,
      columns: todoColumns,
      fromRow: row => TodoItem.fromJson(row),
      toRow: todo => todo.toJson(),
      mended: withRepairedEnd,
    });
  }

  statementsFor(records: readonly TodoTrackingRecord[]): readonly Statement[] {
    const actions = records.map(record => ({
      sql: writeAction,
      values: [record.todo_occurrence_key, JSON.stringify(record)],
    }));
    return actions.length > 0 ? [createActions, ...actions] : [];
  }

  async pendingTrackingActions(): Promise<readonly TrackingAction[]> {
    const results = await runWithReopen(() => this.database.batch([createActions, { sql: readActions }]));
    return (results[1]?.rows ?? []).map(({ occurrence, payload }) => ({
      occurrence: String(occurrence),
      payload: String(payload),
    }));
  }

  async removeTrackingAction({ occurrence, payload }: TrackingAction): Promise<void> {
    await runWithReopen(() => this.database.execute(deleteAction, [occurrence, payload]));
  }
}
