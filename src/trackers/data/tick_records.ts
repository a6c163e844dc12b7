import type { JoinedEffects } from '../../app_state/effects.ts';
import type { Clock } from '../../base/time/clock.ts';
import { compactDateKey } from '../../calendar_core/days/calendar_dates.ts';
import type {
  MovedDay,
  TodoTrackers,
  TodoTrackingRecord,
  TrackedTick,
} from '../../events/model/todo_trackers.ts';
import type { TrackingLink } from '../../events/model/tracking_link.ts';
import { recordFromRow, recordToRow } from './record_forms.ts';
import type { RecordManager } from './record_manager.ts';
import { recordTimeOf, TrackerRecord } from './tracker_record.ts';

/** Asks for the value of a record before it is made. Null: the todo is done without a record. */
export type AskTickValue = (record: TrackerRecord, tick: TrackedTick) => Promise<string | null | 'cancelled'>;

/** Writes the records of todos that are linked to a tracker item. Each of their days has one at most. */
export class TickRecords implements TodoTrackers {
  constructor(
    private readonly trackers: RecordManager,
    private readonly clock: Clock,
    private readonly askValue: AskTickValue,
    private readonly effects: Pick<JoinedEffects, 'byApp'>,
  ) {}

  async recordForTick(tick: TrackedTick): Promise<TodoTrackingRecord | null | 'cancelled'> {
    const { link, day, isCompleting } = tick;
    const todoOccurrenceKey = occurrenceKeyOf(tick);
    // To delete, the key is enough: applyTodoTrackingRecord finds the record by it and ignores the
    // rest.
    if (!isCompleting) return recordToRow(new TrackerRecord({ todoOccurrenceKey, isDeleted: true }));
    await this.trackers.whenLoaded();
    // If a record is found, the row is a copy without its ids and revision. Applied after the old
    // record has gone, it creates a new one; applied while that is still there, it changes
    // nothing.
    const present = this.trackers.findRecordOfOccurrence(todoOccurrenceKey);
    // The tick was taken back before, and the deletion of its record may still wait.
    if (present) return recordToRow(present.copyWith({ id: '', remoteId: '', serverRevision: 0 }));

    const { now } = this.clock;
    const record = new TrackerRecord({
      ...recordTimeOf(day.epochDay === now.epochDay ? now : day.date),
      name: this.trackers.categoryOfRecord(link),
      type: link.recordType,
      unit: link.isCheckIn ? '' : link.unit,
      todoOccurrenceKey,
      todoAutoCheckIn: link.isCheckIn,
    });
    if (link.isCheckIn) return recordToRow(record);
    // An empty answer is not null, so it still gives a record, one without a value.
    const value = await this.askValue(record, tick);
    if (value === null || value === 'cancelled') return value;
    return recordToRow(record.copyWith({ value }));
  }

  async ensureTrackerForTodoLink(link: TrackingLink): Promise<void> {
    await this.trackers.whenLoaded();
    const name = this.trackers.categoryOfRecord(link);
    if (this.trackers.hasRecordsOrCategory(name)) return;
    const isLock = this.trackers.isLocked(name);
    await this.trackers.changeCategory(name, item => item.copyWith({ isCheckIn: link.isCheckIn, isLock }));
  }

  async moveTodoRecords(link: TrackingLink, days: readonly MovedDay[]): Promise<void> {
    await this.trackers.whenLoaded();
    // All records are looked up before the first is relinked. When day 1 moves to day 2 and day 2
    // to day 3, a later lookup of day 2 could otherwise find the record that has just come from
    // day 1.
    const found = days.flatMap(([from, to]) => {
      const record = this.trackers.findRecordOfOccurrence(occurrenceKeyOf({ link, day: from }));
      return record ? [{ record, to }] : [];
    });
    if (found.length === 0) return;
    // 撤销 does not offer this by itself: to take back the move of the days moves the records again.
    await this.effects.byApp(() =>
      this.trackers.change(edit => {
        for (const { record, to } of found) {
          edit.relinkTickRecord(record.id, occurrenceKeyOf({ link, day: to }));
        }
      }),
    );
  }

  async applyTodoTrackingRecord(row: TodoTrackingRecord): Promise<void> {
    const asked = recordFromRow(row);
    const { name, todoOccurrenceKey } = asked;
    let deleted: TrackerRecord | null = null;
    await this.trackers.change(edit => {
      const present = this.trackers.findRecordOfOccurrence(todoOccurrenceKey);
      if (asked.isDeleted) {
        // A record that the user has written for this day stays.
        if (!present?.todoAutoCheckIn) return;
        edit.deleteRecord(present.id);
        deleted = present;
      } else if (!present && asked.id) {
        // A row with an id names a record that exists already. It is only linked, and only if it
        // has no key yet, so that it is not taken from another day.
        edit.updateRecord(asked.id, written =>
          written.todoOccurrenceKey === '' ? written.copyWith({ todoOccurrenceKey }) : written,
        );
      } else if (!present) {
        if (!this.trackers.hasRecordsOrCategory(name)) {
          const isLock = this.trackers.isLocked(name);
          edit.changeCategory(name, item => item.copyWith({ isCheckIn: asked.todoAutoCheckIn, isLock }));
        }
        // Until here the flag said whether the link is a check-in, as the category above needs it.
        // From now on it marks a record made by a tick, also one with a value, so that the branch
        // for deletion removes it.
        edit.createRecord(asked.copyWith({ todoAutoCheckIn: true }));
      }
    });
    // Set only after the change has gone through; if that fails, nothing is announced.
    if (deleted) this.trackers.goneWithTick.value = deleted;
  }
}

/**
 * A day set in the link itself wins over the day that is passed in.
 */
function occurrenceKeyOf({ link, day }: Pick<TrackedTick, 'link' | 'day'>): string {
  return `todo:${link.seriesId}:${link.day || compactDateKey(day)}`;
}
