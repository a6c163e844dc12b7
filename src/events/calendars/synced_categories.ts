import type { SyncedKind } from '../../cloud/synced_kind.ts';
import { inStep, isMarkedUnsent } from '../model/sync_record.ts';
import { categoryAsItCame, isBuiltInAccountId, ownerOfBuiltIn } from './built_in_calendars.ts';
import type { CalendarAccountManager } from './calendar_account_manager.ts';
import { CalendarCategory } from './calendar_category.ts';
import type { CategoryEvents } from './category_events.ts';
import { isMissingInCloud, isRecoveredCategory } from './cloud_categories.ts';
import { takeInCalendars, takeOffCalendars } from './take_off_calendars.ts';

export function syncedCategories(
  calendars: CalendarAccountManager,
  events: CategoryEvents,
): SyncedKind<CalendarCategory> {
  const isInCloud = ({ accountId }: CalendarCategory) => isBuiltInAccountId(accountId);
  return {
    entityType: 'category',
    priority: 10,
    // The cloud deletes a calendar with the events that it has in it: events that have left it go before.
    deletionPriority: 45,
    get isLoaded() {
      return calendars.isLoaded;
    },
    records: () => calendars.allCalendarCategories.filter(isInCloud),
    find: id => calendars.allCalendarCategories.find(c => c.id === id && isInCloud(c)) ?? null,
    idOf: ({ id }) => id,
    remoteIdOf: ({ remoteId }) => remoteId.trim(),
    // The cloud need not have the calendars that came with the app until there is something in them.
    isUnsent: category =>
      (isMarkedUnsent(category) && !isAsItCame(category)) ||
      (isMissingInCloud(category) && events.eventsOfCategory(category.id).length > 0),
    asItCame: category => (isRecoveredCategory(category) ? category : categoryAsItCame(category)),
    titleOf: ({ name }) => name,
    placeOf: ({ accountId }) => [calendars.findAccount(accountId)?.displayName ?? ''],
    toPayload: category => category.toJson(),
    fromPayload: CalendarCategory.fromJson,
    deletionPayload: ({ id, name, accountId }) => ({ id, name, accountId }),
    deletedPartsKey: 'deleted_event_remote_ids',
    categoryIdOf: ({ id }) => id,
    // A recovered calendar waits until it is known whether the cloud has it: all other devices would lose its name.
    isWaitingForParent: isRecoveredCategory,
    acknowledge: (sent, { remoteId }) =>
      calendars.updateAccount(sent.accountId, account =>
        account.copyWith({
          calendars: account.calendars.map(category =>
            category.id === sent.id
              ? category.copyWith({ remoteId, ...(category === sent && inStep) })
              : category,
          ),
        }),
      ),
    takeOff: goes => takeOffCalendars(calendars, events, goes),
    takeIn: (own, deletedIds) => takeInCalendars(calendars, events, own, deletedIds),
  };
}

function isAsItCame({ id, accountId, remoteId, ctag, createdAt, updatedAt }: CalendarCategory): boolean {
  const isNew = remoteId === '' && !ctag && createdAt?.toIso() === updatedAt?.toIso();
  return isNew && ownerOfBuiltIn(id) === accountId;
}
