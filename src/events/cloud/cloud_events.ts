import { textForm } from '../../base/text/stored_values.ts';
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
import { dayOfSeries, mergeEvent } from './merge_event.ts';
import { deletedCalendarId, eventFromCloudJson, missingCalendarId } from './read_event.ts';
import { unknownFieldsOf, withUnknownFields } from './unknown_fields.ts';

interface CloudEventNeeds extends EventFormNeeds {
  readonly events: EventManager;
  readonly moves: Pick<CalendarMoveLock, 'isEventMoving'>;
  /** The service's ids of events that wait for their calendar. */
  readonly withoutCalendar: Set<string>;
}

const silently = { sync: false, touch: false };

export function cloudEvents(needs: CloudEventNeeds): CloudKind<CalendarEvent> {
  const { events, calendars, moves, withoutCalendar } = needs;
  const written = eventToCloudJson(new CalendarEvent({}), needs);
  const known = { ...written, ext_data: { ...written.ext_data, ...knownDetails } };
  /** An outside calendar may have an event with the same id. */
  const isOwn = ({ categoryId }: CalendarEvent) => {
    const category = calendars.findCalendarCategory(categoryId);
    return !category || isBuiltInAccountId(category.accountId);
  };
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
    change: work =>
      events.change(edit =>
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
          },
          remove: (_, present) => present && edit.deleteEvent(present.id, silently),
        }),
      ),
    merge({ mine, theirs, previous }) {
      // What was deleted elsewhere comes back.
      if (!theirs) return mine;
      const former = previous ?? dayOfSeries(events.events, mine);
      if (!former) return mine.copyWith({ remoteId: theirs.remoteId });
      const merged = mergeEvent({ mine, theirs, previous: former });
      return merged.categoryId === deletedCalendarId
        ? merged.copyWith({ categoryId: mine.categoryId })
        : merged;
    },
    async afterPull({ changed }) {
      const isFree = (event: CalendarEvent) => isOwn(event) && !moves.isEventMoving(event.id);
      if (changed.has('event')) {
        await events.change(edit => joinDoubledDays(edit, events.events.filter(isFree)));
      }
    },
  };
}

function ringsByItself(event: CalendarEvent): boolean {
  const { enabled, reminder, nodes } = AnniversaryMilestones.fromItem(event);
  const hasMilestones = event.specialData?.type === 'anniversary' && enabled && nodes.length > 0;
  return Boolean(event.reminders?.length) || (hasMilestones && reminder > 0);
}
