import { textForm } from '../../base/text/stored_values.ts';
import type { StatutoryDayTable } from '../../calendar_core/days/statutory_day_table.ts';
import type { CalendarMoveLock } from '../../cloud/calendar_move_lock.ts';
import { type CloudKind, NotYetError, type PulledRow } from '../../cloud/cloud_kind.ts';
import { isBuiltInAccountId } from '../calendars/built_in_calendars.ts';
import { CalendarEvent } from '../model/calendar_event.ts';
import { inStep } from '../model/sync_record.ts';
import { seriesUidOf } from '../series/detached_exceptions.ts';
import { AnniversaryMilestones } from '../special_days/anniversary_milestones.ts';
import type { EventManager } from '../store/event_manager.ts';
import { joinDoubledDays } from './doubled_days.ts';
import { type EventFormNeeds, eventToCloudJson } from './event_form.ts';
import { knownDetails } from './known_details.ts';
import { dayOfSeries, mergeEventSeries } from './merge_event.ts';
import { isEditedItem, mergeItem } from './merge_item.ts';
import { MetSeries } from './met_series.ts';
import { deletedCalendarId, eventFromCloudJson, missingCalendarId } from './read_event.ts';
import { unknownFieldsOf, withUnknownFields } from './unknown_fields.ts';

interface CloudEventNeeds extends EventFormNeeds {
  readonly statutoryDays: StatutoryDayTable;
  readonly events: EventManager;
  readonly moves: Pick<CalendarMoveLock, 'isEventMoving'>;
  /** The service's ids of events that wait for their calendar. */
  readonly withoutCalendar: Set<string>;
}

const silently = { sync: false, touch: false };

export function cloudEvents(needs: CloudEventNeeds): CloudKind<CalendarEvent> {
  const { events, calendars, moves, withoutCalendar, expander } = needs;
  const met = new MetSeries<CalendarEvent>();
  const written = eventToCloudJson(new CalendarEvent({}), needs);
  const known = { ...written, ext_data: { ...written.ext_data, ...knownDetails } };
  /** An outside calendar may have an event with the same id. */
  const isOwn = ({ categoryId }: CalendarEvent) => {
    const category = calendars.findCalendarCategory(categoryId);
    return !category || isBuiltInAccountId(category.accountId);
  };
  const freeEvents = () => events.events.filter(event => isOwn(event) && !moves.isEventMoving(event.id));
  const findStored = ({ id, clientId, data }: PulledRow) => {
    const stored = events.findByRemoteId(id);
    if (stored && isOwn(stored)) return stored;
    if (stored) return events.events.find(event => event.remoteId.trim() === id && isOwn(event)) ?? null;
    const isUnsent = (event: CalendarEvent) => event.remoteId.trim() === '' && isOwn(event);
    const unsent = events.findStored(clientId);
    if (unsent && isUnsent(unsent)) return unsent;
    // Somebody has changed the same day of a series alone.
    const uid = textForm(Object(data).rss_uid) ?? '';
    const isDay = seriesUidOf({ icsUid: uid }) !== uid;
    return (isDay && events.events.find(event => event.icsUid === uid && isUnsent(event))) || null;
  };
  return {
    entityType: 'event',
    label: '日程',
    after: ['category'],
    // One of its days was deleted or changed alone.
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
            return event && edit.getEvent(event.id);
          },
          put(event, present, isUnsent) {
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
            const isTaken = !present && edit.getEvent(event.id) !== null;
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
      for (const versions of met.take()) {
        await events.change(edit =>
          edit.apply(mergeEventSeries({ ...needs, events: freeEvents() }, versions, met)),
        );
      }
    },
    merge({ mine, theirs, previous }) {
      // What was deleted elsewhere comes back when somebody has worked on it.
      if (!theirs) return previous && !isEditedItem(mine, previous) ? null : mine;
      const former = previous ?? dayOfSeries(events.events, mine);
      if (!former) return mine.copyWith({ remoteId: theirs.remoteId });
      const versions = { mine, theirs, previous: former };
      if (former.recurrence) met.add(versions);
      const merged = mergeItem(expander, versions).copyWith({ remoteId: theirs.remoteId });
      return merged.categoryId === deletedCalendarId
        ? merged.copyWith({ categoryId: mine.categoryId })
        : merged;
    },
    async afterPull({ changed }) {
      met.clear();
      if (changed.has('event')) await events.change(edit => joinDoubledDays(edit, expander, freeEvents()));
    },
  };
}

function ringsByItself(event: CalendarEvent): boolean {
  const { enabled, reminder, nodes } = AnniversaryMilestones.fromItem(event);
  const hasMilestones = event.specialData?.type === 'anniversary' && enabled && nodes.length > 0;
  return Boolean(event.reminders?.length) || (hasMilestones && reminder > 0);
}
