/*
 * Describes to the sync how calendars are sent, deleted, merged and stored. Rows that are pulled
 * are worked into a `PulledCalendars` within one change of the stored list; what has to be sent
 * again or deleted is handled once that change is done. After a pull, recovered calendars, colours
 * and unused starters are put in order. `orphans` is shared with the caller and only added to
 * here.
 */
import type { CloudKind } from '../../../cloud/cloud_kind.ts';
import { mergeFields } from '../../../cloud/pull/apply_rows.ts';
import type { SyncedKind } from '../../../cloud/synced_kind.ts';
import { hasOwnLook, withColorOfAccount } from '../../calendars/built_in_calendars.ts';
import type { CalendarAccountManager } from '../../calendars/calendar_account_manager.ts';
import type { CalendarCategory } from '../../calendars/calendar_category.ts';
import type { CalendarDeleter } from '../../calendars/calendar_deleter.ts';
import type { CategoryEvents } from '../../calendars/category_events.ts';
import { isRecoveredCategory } from '../../calendars/cloud_categories.ts';
import { withDeletionsOf } from '../../calendars/deleted_starters.ts';
import { withUnknownFields } from '../unknown_fields.ts';
import { categoryCloudForm, categoryFromCloudForm, categoryUserData } from './calendar_form.ts';
import { PulledCalendars } from './pulled_calendars.ts';

interface CloudCalendarNeeds {
  readonly calendars: CalendarAccountManager;
  readonly deleter: CalendarDeleter;
  readonly synced: SyncedKind<CalendarCategory>;
  readonly events: Pick<CategoryEvents, 'eventsOfCategory'>;
  /** The service's ids of events whose calendar has not come. */
  readonly withoutCalendar: ReadonlySet<string>;
  /** Takes up the ids of events whose calendar was deleted elsewhere. */
  readonly orphans: Set<string>;
}

export function cloudCalendars({
  calendars,
  deleter,
  synced,
  events,
  withoutCalendar,
  orphans,
}: CloudCalendarNeeds): CloudKind<CalendarCategory> {
  const hasRecovered = () => calendars.allCalendarCategories.some(isRecoveredCategory);
  const kind: CloudKind<CalendarCategory> = {
    entityType: 'category',
    label: '分类',
    // Fields that a later version has written are mixed in again, since sending the plain form
    // would drop them from the cloud.
    toPushItem: category => ({
      clientId: category.id,
      data: withUnknownFields(categoryCloudForm(category, calendars), category.unknownCloudFields),
      userData: categoryUserData(category),
    }),
    // Without a `previous` the key `userData` is left out altogether.
    toDeletion: (id, previous, deletedParts) => ({
      clientId: id,
      data: null,
      deletedParts,
      ...(previous && { userData: categoryUserData(previous) }),
    }),
    beforeDeletion: category => deleter.ensureLocalCategoryDeletion(category),
    withRemoteId: (category, remoteId) => category.copyWith({ remoteId }),
    fromRow: categoryFromCloudForm,
    // `pulled` is declared outside the callback because its `returned` and `removed` lists are
    // needed after the new list is stored.
    async change(work) {
      let pulled = new PulledCalendars([]);
      await calendars.changeCategories(stored => {
        pulled = new PulledCalendars(stored);
        work(pulled);
        return pulled.calendars;
      });
      await calendars.queueCategories(pulled.returned, []);
      // `remove` only notes a calendar, so it is still in the stored list here. Its events must be
      // collected before the deletion, while they can still be found by its id.
      for (const category of pulled.removed) {
        for (const { id } of events.eventsOfCategory(category.id)) orphans.add(id);
        await deleter.deleteAllSent(category, { syncToServer: false });
      }
    },
    merge(versions) {
      const { mine, theirs } = versions;
      // The calendar was deleted there, with its events.
      if (!theirs) return hasOwnLook(mine) ? mine : null;
      // The notes about deleted starters share one text field, `ctag`. Merged like other fields it
      // would keep the notes of one side, so those of both are joined.
      return withDeletionsOf(mergeFields(kind, synced, versions), [mine, theirs]);
    },
    lacksSome: () => withoutCalendar.size > 0 || hasRecovered(),
    async afterPull({ whole }) {
      // Only a whole pull can show that the cloud lacks a calendar; after a partial one it may
      // just not have come.
      if (whole.has('category') && hasRecovered()) {
        // The cloud does not have the recovered calendars either: now they may go there.
        await calendars.changeCategories((stored, createdAt) =>
          stored.map(category =>
            isRecoveredCategory(category) ? category.copyWith({ createdAt }) : category,
          ),
        );
      }
      // `withColorOfAccount` gives back the same object when the colour fits, so the list is
      // written only if some calendar differs.
      if (calendars.allCalendarCategories.some(category => withColorOfAccount(category) !== category)) {
        await calendars.changeCategories(stored => stored.map(withColorOfAccount));
      }
      await deleter.deleteUnusedStarters();
    },
  };
  return kind;
}
