/*
 * Adapts the event store and the calendars to the interface through which synced records are
 * handled. Reads go straight to the current events, and changes run inside `events.change`, except
 * that `acknowledge` hands its result to `applySyncStates`. Where an event belongs is looked up
 * from its calendar on demand, so it follows changes to the calendars.
 */
import { inTurns } from '../../base/async/in_turns.ts';
import { entryKey } from '../../cloud/queue/sync_queue_entry.ts';
import type { SyncedKind } from '../../cloud/synced_kind.ts';
import type { CalendarAccountManager } from '../calendars/calendar_account_manager.ts';
import { isMissingInCloud } from '../calendars/cloud_categories.ts';
import { CalendarEvent } from '../model/calendar_event.ts';
import { inStep, isMarkedUnsent } from '../model/sync_record.ts';
import type { EventManager } from './event_manager.ts';
import { giveUpChange } from './give_up_change.ts';
import { destinationOfEvents, type EventCalendars, isQueueableEvent } from './queueable_events.ts';

type Calendars = EventCalendars & Pick<CalendarAccountManager, 'isLoaded'>;

export function syncedEvents(events: EventManager, calendars: Calendars): SyncedKind<CalendarEvent> {
  const destinationOf = (categoryId: string) => destinationOfEvents(calendars, categoryId);
  return {
    entityType: 'event',
    priority: 40,
    // A getter, so that it is worked out at each reading and not fixed when the object is built.
    get isLoaded() {
      return events.isLoaded && calendars.isLoaded;
    },
    records: () => events.events.filter(event => isQueueableEvent(calendars, event)),
    find: id => events.findStored(id),
    idOf: ({ id }) => id,
    remoteIdOf: ({ remoteId }) => remoteId.trim(),
    // In a cloud calendar only `needsCloudSync` counts; a pending `syncStatus` alone matters just
    // for events with another destination or none.
    isUnsent: event =>
      event.needsCloudSync || (isMarkedUnsent(event) && destinationOf(event.categoryId) !== 'cloud'),
    titleOf: ({ title }) => title,
    placeOf({ categoryId }) {
      const category = calendars.findCalendarCategory(categoryId);
      return category ? [calendars.findAccount(category.accountId)?.displayName ?? '', category.name] : [];
    },
    toPayload: event => event.toDbMap(),
    follows: { exDates: 'recurrence' },
    fromPayload: CalendarEvent.fromJson,
    categoryIdOf: ({ categoryId }) => categoryId,
    placesOf: ({ categoryId }) => [entryKey('category', categoryId)],
    destinationOf,
    // True while the event's calendar is itself missing in the cloud. A calendar that cannot be
    // found does not hold the event back.
    isWaitingForParent({ categoryId }) {
      const category = calendars.findCalendarCategory(categoryId);
      return category !== null && isMissingInCloud(category);
    },
    putBack: (id, previous) => events.change(edit => giveUpChange(edit, events.events, { id, previous })),
    acknowledge(sent, answered) {
      // Compared by identity: an event that was replaced while `sent` was under way is a different
      // object, so its marks must survive or the newer change would count as sent.
      const stored = events.findStored(sent.id);
      // The store tells by `updatedAt` which version the marks belong to. Events without one get back the marks that
      // they have.
      const marks =
        stored === sent
          ? { ...inStep, needsCloudSync: false }
          : { updatedAt: null, syncStatus: stored?.syncStatus, needsCloudSync: stored?.needsCloudSync };
      return events.applySyncStates([answered.copyWith(marks)]);
    },
    takeOff: goes =>
      events.change(edit => {
        // The filter makes a list of its own before the first deletion, so deleting cannot disturb
        // the walk through it. Events that go to other servers stay, whatever `goes` says.
        const leaving = events.events.filter(
          event => destinationOf(event.categoryId) === 'cloud' && goes(event),
        );
        console.info(`deleteSyncedEvents 删除 ${leaving.length} 条Corvel云已同步事件`);
        return inTurns(leaving, ({ id }) => edit.deleteEvent(id, { sync: false }));
      }),
    takeIn: own =>
      events.change(edit => inTurns(own, event => edit.addEvent(event, { sync: false, touch: false }))),
  };
}
