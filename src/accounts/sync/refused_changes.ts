import { type MetVersion, previousOf } from '../../cloud/queue/cloud_waiting.ts';
import type { SyncQueueEntry } from '../../cloud/queue/sync_queue_entry.ts';
import type { SyncQueueManager } from '../../cloud/queue/sync_queue_manager.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { dateFields } from '../../events/operations/edited_fields.ts';
import { exDatesWith } from '../../events/series/exclusion_dates.ts';
import { userChanges } from '../transfer/user_changes.ts';

type Queue = Pick<SyncQueueManager, 'refusals' | 'kindOf' | 'noteMet'>;

/**
 * Changes that a server refuses again and again. What is new there is shown all the same, and what the user has changed
 * lies over it: a series must not stand still for one day that nobody takes.
 */
export class RefusedChanges {
  private readonly entries: ReadonlyMap<string, SyncQueueEntry>;
  private readonly met: MetVersion[] = [];

  constructor(private readonly queue: Queue) {
    const refused = queue.refusals.filter(({ entityType }) => entityType === 'event');
    this.entries = new Map(refused.map(entry => [entry.entityId, entry]));
  }

  has(id: string): boolean {
    return this.entries.has(id);
  }

  /** By which the server may call what was deleted here, or made and never named. */
  get unnamedIds(): readonly string[] {
    return [...this.entries.values()].flatMap(({ isDeletion, remoteId, firstCreate }) => [
      ...(isDeletion && remoteId ? [remoteId] : []),
      ...(firstCreate === null ? [] : [firstCreate]),
    ]);
  }

  /** `next` is the event as its server has it now. Null where nobody knows what the user has changed in it. */
  over(known: CalendarEvent, next: CalendarEvent): CalendarEvent | null {
    const entry = this.entries.get(known.id);
    if (!entry) return next;
    const kind = this.queue.kindOf('event');
    const previous = kind && previousOf(kind, entry);
    if (!(previous instanceof CalendarEvent) || entry.isDeletion) return null;
    this.met.push({ id: known.id, remoteId: next.remoteId, theirs: next });
    const changes = userChanges(previous, known);
    const hasOtherDates = Object.keys(changes).some(name => dateFields.has(name));
    const { syncStatus, syncRetryCount, syncError } = known;
    return next.copyWith({
      ...changes,
      ...(changes.exDates !== undefined && !hasOtherDates && { exDates: mergedDays(previous, known, next) }),
      syncStatus,
      syncRetryCount,
      syncError,
    });
  }

  /** Once the events are stored: what is sent next is what differs from these. */
  async note(): Promise<void> {
    const kind = this.queue.kindOf('event');
    if (kind) await this.queue.noteMet(kind, this.met);
  }
}

/** Both sides may have cancelled some. */
function mergedDays(previous: CalendarEvent, known: CalendarEvent, next: CalendarEvent) {
  const keysOf = ({ exDates }: CalendarEvent) => new Set(exDates?.map(day => day.formatDateKey()));
  const [before, now] = [keysOf(previous), keysOf(known)];
  const isBack = (key: string) => before.has(key) && !now.has(key);
  const left = next.copyWith({ exDates: next.exDates?.filter(day => !isBack(day.formatDateKey())) ?? null });
  return exDatesWith(left, ...(known.exDates ?? []).filter(day => !before.has(day.formatDateKey())));
}
