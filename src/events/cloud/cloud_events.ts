/*
 * The code describes to the sync engine how calendar events travel: how one becomes a cloud row,
 * which stored event a pulled row belongs to, and how two versions are merged. Rows are written in
 * one edit, and series that both sides have touched are merged afterwards, each in an edit of its
 * own. The `met` collection links these steps: `merge`, `outlives` and `put` fill it, `change`
 * takes the series out, and `afterPull` uses what is left to join doubled days before clearing it.
 * `withoutCalendar` and `orphans` belong to the caller and are changed here.
 */
import { textForm } from '../../base/text/stored_values.ts';
import type { StatutoryDayTable } from '../../calendar_core/days/statutory_day_table.ts';
import type { CalendarMoveLock } from '../../cloud/calendar_move_lock.ts';
import { type CloudKind, NotYetError, type PulledRow } from '../../cloud/cloud_kind.ts';
import { isEarlierCopy } from '../../cloud/pull/apply_rows.ts';
import { isBuiltInAccountId } from '../calendars/built_in_calendars.ts';
import { CalendarEvent } from '../model/calendar_event.ts';
import { inStep } from '../model/sync_record.ts';
import { seriesUidOf } from '../series/detached_exceptions.ts';
import { ownChanges } from '../series/follow_series.ts';
import { AnniversaryMilestones } from '../special_days/anniversary_milestones.ts';
import type { EventManager } from '../store/event_manager.ts';
import { joinDoubledDays } from './doubled_days.ts';
import { type EventFormNeeds, eventToCloudJson } from './event_form.ts';
import { knownDetails } from './known_details.ts';
import { formerDay, mergeEventSeries, unchangedDayOf } from './merge_event.ts';
import { isEditedItem, mergeItem } from './merge_item.ts';
import { MetSeries } from './met_series.ts';
import { deletedCalendarId, eventFromCloudJson, missingCalendarId } from './read_event.ts';
import { unknownFieldsOf, withUnknownFields } from './unknown_fields.ts';

interface CloudEventNeeds extends EventFormNeeds {
  /**
   * Used only by way of `needs`, which goes whole into the merge of series.
   */
  readonly statutoryDays: StatutoryDayTable;
  readonly events: EventManager;
  readonly moves: Pick<CalendarMoveLock, 'isEventMoving'>;
  /** The service's ids of events that wait for their calendar. */
  readonly withoutCalendar: Set<string>;
  /** Events whose calendar was deleted elsewhere, by their ids here. */
  readonly orphans: Set<string>;
}

/**
 * Goes with the writes of pulled rows, whose sync state `put` sets by hand. Merged series and
 * joined days are written without it.
 */
const silently = { sync: false, touch: false };

export function cloudEvents(needs: CloudEventNeeds): CloudKind<CalendarEvent> {
  const { events, calendars, moves, withoutCalendar, orphans, expander } = needs;
  const met = new MetSeries<CalendarEvent>();
  // An empty event, written once, shows which fields this version knows. `fromRow` keeps the
  // others in `unknownCloudFields`, and `toPushItem` sends them back, so that a push does not lose
  // them.
  const written = eventToCloudJson(new CalendarEvent({}), needs);
  const known = { ...written, ext_data: { ...written.ext_data, ...knownDetails } };
  /** An outside calendar may have an event with the same id. */
  const isOwn = ({ categoryId }: CalendarEvent) => {
    // An event whose calendar cannot be found counts as an own one.
    const category = calendars.findCalendarCategory(categoryId);
    return !category || isBuiltInAccountId(category.accountId);
  };
  // A function, not a list, because the store changes between the merges that ask for it.
  const freeEvents = () => events.events.filter(event => isOwn(event) && !moves.isEventMoving(event.id));
  const findStored = ({ id, clientId, data }: PulledRow) => {
    // The cloud's id decides first. If it hits an event of an outside calendar, only an own event
    // with that same id will do, and the search by client id is not tried.
    const stored = events.findByRemoteId(id);
    if (stored && isOwn(stored)) return stored;
    if (stored) return events.events.find(event => event.remoteId.trim() === id && isOwn(event)) ?? null;
    // Only an event without a cloud id may be claimed by a row; one that has an id already belongs
    // to another row.
    const isUnsent = (event: CalendarEvent) => event.remoteId.trim() === '' && isOwn(event);
    const unsent = events.findStored(clientId);
    if (unsent && isUnsent(unsent)) return unsent;
    // Somebody has changed the same day of a series alone.
    const uid = textForm(Object(data).rss_uid) ?? '';
    // `seriesUidOf` gives back an unchanged uid for anything but a single changed day, so ordinary
    // events are not matched by uid.
    const isDay = seriesUidOf({ icsUid: uid }) !== uid;
    return (isDay && events.events.find(event => event.icsUid === uid && isUnsent(event))) || null;
  };
  return {
    entityType: 'event',
    label: '日程',
    after: ['category'],
    // The excluded days of a series also change when one of its days is deleted or changed alone.
    byProducts: ['exDates'],
    toPushItem: event => ({
      clientId: event.id,
      data: withUnknownFields(eventToCloudJson(event, needs), event.unknownCloudFields),
      userData: ringsByItself(event) ? '1' : '0',
    }),
    withRemoteId: (event, remoteId) => event.copyWith({ remoteId }),
    fromRow(row, present) {
      const event = eventFromCloudJson(row, present, needs);
      const unknownCloudFields = unknownFieldsOf(Object(row.data), known);
      return unknownCloudFields ? event.copyWith({ unknownCloudFields }) : event;
    },
    async change(work) {
      await events.change(edit =>
        work({
          find(row) {
            const event = findStored(row);
            if (event && moves.isEventMoving(event.id)) throw new NotYetError();
            // The version in the edit counts, since an earlier row of the same batch may have
            // changed or deleted the event.
            return event && edit.getEvent(event.id);
          },
          put(event, present, isUnsent) {
            // Nothing is stored under the placeholder id; the cloud id is noted until a later pull
            // finds the calendar.
            if (event.categoryId === missingCalendarId) {
              withoutCalendar.add(event.remoteId);
              throw new NotYetError();
            }
            withoutCalendar.delete(event.remoteId);
            if (event.categoryId === deletedCalendarId) {
              if (present) edit.deleteEvent(present.id, silently);
              // The calendar may come back: another device may still have something in it.
              throw new NotYetError();
            }
            // The row matched no stored event, yet its client id is in use, for instance by an
            // event tied to another row. A new id keeps that one from being overwritten.
            const isTaken = !present && edit.getEvent(event.id) !== null;
            // `isUnsent` marks a result that still holds something the cloud lacks, so it stays
            // pending; otherwise it is in step.
            const marked = event.copyWith({
              id: isTaken ? crypto.randomUUID() : event.id,
              ...(isUnsent ? { syncStatus: 'pending' } : inStep),
              needsCloudSync: isUnsent,
            });
            edit.addEvent(marked, silently);
            if (!present) met.addNew(marked.id);
          },
          remove: (_, present) => present && edit.deleteEvent(present.id, silently),
        }),
      );
      // Runs after the edit above has ended, as merging a series needs its rows in the store. Each
      // round reads the events anew and so sees what the round before has written.
      for (const versions of met.take()) {
        await events.change(edit => {
          const stored = freeEvents();
          const writes = mergeEventSeries({ ...needs, events: stored }, versions, met);
          met.noteMerged(stored, writes.updated);
          edit.apply(writes);
        });
      }
    },
    merge({ mine, theirs, previous, isTurned }) {
      // `day` is what the series alone would give for this date. With it, `worked` holds only what
      // was changed on the day itself, without what came from a change of the series.
      const day = previous && unchangedDayOf(events.events, mine);
      const worked = day ? ownChanges(mine, day, previous) : mine;
      // What was deleted elsewhere comes back when somebody has worked on it.
      if (!theirs) {
        if (!previous) return mine;
        met.addDeleted('theirs', mine, previous);
        // The event lies in the default calendar now, but nobody has put it there.
        const own = orphans.has(mine.id) ? worked.copyWith({ categoryId: previous.categoryId }) : worked;
        // `own` serves the comparison only. An edited event goes back as it is, and null lets the
        // deletion stand.
        return isEditedItem(own, previous) ? mine : null;
      }
      const former = previous ?? formerDay([...events.events, ...met.previous], mine);
      const { remoteId } = theirs;
      // With no common earlier version there is nothing to compare against, so one side wins
      // whole. If that is `mine`, it takes the cloud id and from then on belongs to this row.
      if (!former) return isEarlierCopy(mine, theirs, mine.remoteId) ? theirs : mine.copyWith({ remoteId });
      const versions = { mine, theirs: inCalendarOf(mine, theirs), previous: former, isTurned };
      // What waits for its calendar is merged when that is here.
      if (former.recurrence && theirs.categoryId !== missingCalendarId) met.add(versions);
      // What only follows from a change of its series gives way to what others have done to the day itself.
      const followed = day
        ? mergeItem(expander, { mine: versions.theirs, theirs: mine, previous: former })
        : versions.theirs;
      // For a changed day this is the second of two merges: the first, with the sides swapped,
      // brought in what follows from the series, and this one adds the own changes.
      return mergeItem(expander, { ...versions, mine: worked, theirs: followed }).copyWith({ remoteId });
    },
    // The answer is false in every case; the call matters because it notes the series as deleted
    // here.
    outlives(theirs, previous) {
      if (theirs.categoryId !== missingCalendarId) {
        met.addDeleted('mine', inCalendarOf(previous, theirs), previous);
      }
      return false;
    },
    async afterPull({ changed }) {
      // Joining needs `met.previous`, so clearing has to come after it. `withoutCalendar` is kept,
      // because its events go on waiting.
      if (changed.has('event')) {
        await events.change(edit => joinDoubledDays(edit, expander, freeEvents(), met.previous));
      }
      met.clear();
      orphans.clear();
    },
  };
}

/** The event, in the calendar of the first one where its own was deleted. */
function inCalendarOf({ categoryId }: CalendarEvent, event: CalendarEvent): CalendarEvent {
  return event.categoryId === deletedCalendarId ? event.copyWith({ categoryId }) : event;
}

function ringsByItself(event: CalendarEvent): boolean {
  const { enabled, reminder, nodes } = AnniversaryMilestones.fromItem(event);
  // An anniversary without any reminders still counts if its milestones are enabled, exist and
  // have a `reminder` above 0.
  const hasMilestones = event.specialData?.type === 'anniversary' && enabled && nodes.length > 0;
  return Boolean(event.reminders?.length) || (hasMilestones && reminder > 0);
}
