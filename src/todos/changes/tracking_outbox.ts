import { SerialQueue } from '../../base/async/serial_queue.ts';
import { FormatError } from '../../base/text/format_error.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import type { TodoTrackers } from '../../events/model/todo_trackers.ts';
import { SqlError } from '../../platform/sqlite.ts';
import type { TodoStorage, TrackingAction } from '../store/todo_database.ts';

type StoredActions = Pick<TodoStorage, 'pendingTrackingActions' | 'removeTrackingAction'>;

/** Keeps what ticks have recorded beside the todos until the trackers have it. */
export class TrackingOutbox {
  private readonly runs = new SerialQueue();

  constructor(
    private readonly stored: StoredActions | null,
    private readonly trackers: TodoTrackers | null,
  ) {}

  /** Hands the records to the trackers. One that they do not take stays for the next time, and the others go on. */
  processTrackingActions(): Promise<void> {
    return this.runs.run(async () => {
      const { stored, trackers } = this;
      if (!stored || !trackers) return;
      for (const action of await stored.pendingTrackingActions()) {
        try {
          await trackers.applyTodoTrackingRecord(recordOf(action));
          await stored.removeTrackingAction(action);
        } catch (error) {
          console.error(`待办追踪记录等待重试: ${error}`);
          // A database that does not answer now will not for the other records either.
          if (error instanceof SqlError) return;
        }
      }
    });
  }
}

function recordOf({ occurrence, payload }: TrackingAction) {
  return { ...readRecord(payload, occurrence), todo_occurrence_key: occurrence };
}

function readRecord(payload: string, occurrence: string): JsonObject {
  try {
    const record: unknown = JSON.parse(payload);
    if (isJsonObject(record)) return record;
  } catch {
    // The error is not logged, since it may quote the user's text.
  }
  throw new FormatError(`the record of ${occurrence} cannot be read`);
}
