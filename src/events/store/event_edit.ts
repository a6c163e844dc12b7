import type { Changes } from '../../base/record/record_fields.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { type ItemChange, ItemEdit } from '../../storage/item_edit.ts';
import type { CalendarEvent, EventFields } from '../model/calendar_event.ts';
import type { SeriesWrites } from '../series/series_item.ts';
import {
  findEvent,
  isPrivateCycleId,
  isVirtualEventItem,
  type StoredEvents,
  seriesIdOf,
} from './find_event.ts';
import { withoutMilestone } from './without_milestone.ts';

export interface ChangeOptions {
  /** Off for what came from the cloud or an outside calendar, and need not be sent back. */
  readonly sync?: boolean | undefined;
  /** Off keeps the times of creation and change that the event brings along. */
  readonly touch?: boolean | undefined;
}

export type EventChange = ItemChange<CalendarEvent>;

const neverSent = { syncError: null, syncRetryCount: 0, lastSyncAttempt: null } as const;

/** Collects changes that belong together, on top of what is stored. */
export class EventEdit extends ItemEdit<CalendarEvent> {
  /** Whether the usage reports count the changes: those of the user, but no import. */
  isCounted = false;

  constructor(
    stored: StoredEvents,
    private readonly unsentMarks: (event: CalendarEvent) => Changes<EventFields>,
    private readonly now: DateTime,
  ) {
    super(stored);
  }

  /** The changes that are stored. Drafts are only in memory; an event that was one until now is new. */
  get lastingChanges(): readonly EventChange[] {
    return this.changes.flatMap(change => {
      const { before, after } = change;
      if ((after ?? before)?.isDraft) return [];
      return before?.isDraft ? { ...change, before: null } : change;
    });
  }

  /** As `EventManager.getEvent`, with the changes made so far. */
  getEvent(id: string): CalendarEvent | null {
    return findEvent(this.current, id);
  }

  /**
   * Adds an event. One that is stored already is replaced, and that is not sent anywhere. Computed items are left out.
   */
  addEvent(event: CalendarEvent, { sync = true, touch = true }: ChangeOptions = {}): void {
    const { id, isDraft } = event;
    if (isPrivateCycleId(id) || isVirtualEventItem(event)) return;
    const held = this.current(id);
    const previous = held?.isDraft ? null : held;
    const isNew = !previous;
    const added = event.copyWith({
      // Without the remote id, the next whole download would bring the event a second time.
      remoteId: event.remoteId || previous?.remoteId,
      createdAt: touch && isNew ? this.now : (event.createdAt ?? previous?.createdAt),
      updatedAt: touch ? this.now : undefined,
      ...(isDraft && { ...neverSent, syncStatus: 'localOnly' }),
      ...(!isDraft && isNew && this.marksFor(event, sync)),
    });
    this.note(id, added, sync && isNew);
  }

  /**
   * Changes the event as it is now; a draft is stored by that. Where the change gives the same event back, nobody hears
   * of it. Null when no such event is stored, as for an occurrence.
   */
  saveEvent(
    id: string,
    change: (event: CalendarEvent) => CalendarEvent,
    { sync = true, touch = true }: ChangeOptions = {},
  ): CalendarEvent | null {
    const previous = this.current(id);
    if (!previous) return null;
    const { isDraft } = previous;
    const changed = change(previous);
    if (changed === previous && !isDraft) return previous;
    const saved = changed.copyWith({
      id,
      isDraft: false,
      createdAt: touch && isDraft ? this.now : undefined,
      updatedAt: touch ? this.now : undefined,
      ...(isDraft && { ...neverSent, syncStatus: sync ? 'pending' : 'localOnly' }),
      ...this.marksFor(changed, sync),
    });
    this.note(id, saved, sync);
    return saved;
  }

  /**
   * Deletes an event. The id of an occurrence stands for its series, unless the occurrence is stored itself. A
   * milestone is taken out of its anniversary.
   */
  deleteEvent(id: string, options: ChangeOptions = {}): void {
    const event = this.getEvent(id);
    if (!event || isPrivateCycleId(id)) return;
    const storedId = seriesIdOf(this.current, id);
    if (event.milestoneDays === null) this.note(storedId, null, options.sync ?? true);
    else this.saveEvent(storedId, anniversary => withoutMilestone(anniversary, event), options);
  }

  /** Makes all changes that an edit of a series asks for. */
  apply({ added, updated, removed }: SeriesWrites<CalendarEvent>, options?: ChangeOptions): void {
    // New events go before the series that loses their days: nobody hears of a cancelled day then.
    for (const event of added) this.addEvent(event, options);
    for (const event of updated) this.saveEvent(event.id, () => event, options);
    for (const { id } of removed) this.deleteEvent(id, options);
  }

  private marksFor(event: CalendarEvent, sync: boolean): Changes<EventFields> {
    return sync ? this.unsentMarks(event) : {};
  }
}
