import { type ChangeEffects, changeEffectsKey, type RecordChange } from '../../app_state/effects.ts';
import { ServiceKey, type Services } from '../../app_state/services.ts';
import { SqlError } from '../../platform/sqlite.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import { eventManagerKey } from '../store/event_manager.ts';
import {
  canonicalBuiltInId,
  defaultAccountId,
  defaultCategoryId,
  deletableBuiltInId,
  hasOwnLook,
  isBuiltInAccountId,
  isPresetAccountId,
} from './built_in_calendars.ts';
import { type CalendarAccountManager, calendarAccountManagerKey } from './calendar_account_manager.ts';
import type { CalendarCategory } from './calendar_category.ts';
import type { CategoryEvents } from './category_events.ts';
import { isUnsyncedEvent } from './cloud_categories.ts';
import { deletedStarterIds, withDeletedStarterIds } from './deleted_starters.ts';

interface DeletionOptions {
  readonly accountId?: string | undefined;
  /** Off when the deletion comes from the cloud or the calendar's own server. */
  readonly syncToServer?: boolean | undefined;
}

/** Deletes calendars and accounts with all their events. */
export class CalendarDeleter {
  private readonly categoryDeletionsInFlight = new Map<string, Promise<boolean>>();

  constructor(
    private readonly calendars: CalendarAccountManager,
    private readonly events: CategoryEvents,
    private readonly effects: ChangeEffects,
  ) {}

  /** How many events are deleted with the calendar; null where they stay, since another account shows the same one. */
  async countLostEvents(category: CalendarCategory): Promise<number | null> {
    await this.readEvents();
    const isShared = this.idsWithOwnEvents([category]).length === 0;
    return isShared ? null : this.events.eventsOfCategory(category.id).length;
  }

  /**
   * Deletes a calendar, or waits for a deletion of it that is running. False when there is no such calendar, or it may
   * not be deleted.
   */
  async deleteCalendarCategory(
    categoryId: string,
    { accountId, syncToServer = true }: DeletionOptions = {},
  ): Promise<boolean> {
    const category = this.calendars.findCalendarCategory(categoryId, accountId);
    if (!category) {
      console.warn('❌ 未找到分类或账号');
      return false;
    }
    const key = keyOf(category);
    let running = this.categoryDeletionsInFlight.get(key);
    if (!running) {
      running = this.deleteCategory(category, syncToServer).finally(() =>
        this.categoryDeletionsInFlight.delete(key),
      );
      this.categoryDeletionsInFlight.set(key, running);
    }
    return running;
  }

  /** Called before a deletion goes to the cloud: on this device, too, it must have happened, or happens now. */
  async ensureLocalCategoryDeletion(category: CalendarCategory): Promise<void> {
    const running = this.categoryDeletionsInFlight.get(keyOf(category));
    if (running) {
      if (!(await running)) throw new Error('本地日历删除尚未完成');
      return;
    }
    const { id, accountId, remoteId } = category;
    const stored = this.calendars.findCalendarCategory(id, accountId);
    if (!stored || (stored.remoteId && remoteId && stored.remoteId !== remoteId)) return;
    if (!this.calendars.deletedCategories.isRememberedDeletedCategory(stored)) return;
    await this.deleteAllSent(stored, { syncToServer: false });
  }

  /**
   * Deletes a calendar when no user has seen what is in it. Events that nobody else has move to the default calendar. A
   * starter that holds such events stays, and is then there on all devices.
   */
  async deleteAllSent(category: CalendarCategory, { syncToServer }: DeletionOptions = {}): Promise<void> {
    const { id, accountId } = category;
    const isStarter = deletableBuiltInId(category) !== null;
    await this.categoryDeletionsInFlight.get(keyOf(category));
    await this.readEvents();
    if (isBuiltInAccountId(accountId) && !isStarter) {
      await this.events.moveEventsToCategory(id, defaultCategoryId, isUnsyncedEvent);
    }
    if (isStarter && this.holdsUnsynced(id)) {
      await this.calendars.deletedCategories.clearCategoryDeletionMarks(category);
      await this.calendars.updateCategoriesAndSync([category], stored => stored);
      return;
    }
    await this.deleteCalendarCategory(id, { accountId, syncToServer });
  }

  /** Deletes the starters that another device has deleted and that the cloud never had. */
  async deleteUnusedStarters(): Promise<void> {
    const deletedIds = deletedStarterIds(this.starterAccountCalendars());
    if (deletedIds.length === 0) return;
    await this.readEvents();
    for (const category of this.starterAccountCalendars()) {
      const { id, accountId, remoteId } = category;
      const isDeleted = remoteId.trim() === '' && deletedIds.includes(deletableBuiltInId(category) ?? '');
      if (!isDeleted || hasOwnLook(category) || this.holdsUnsynced(id)) continue;
      await this.deleteCalendarCategory(id, { accountId, syncToServer: false });
    }
  }

  /**
   * Called once both stores are loaded. Ends deletions that were interrupted, and joins starters that came a second
   * time from the cloud. A deletion is queued before anything goes: where none waits for a calendar that the cloud has,
   * it was deleted once and is in use again.
   */
  async cleanupCategories(isDeletionQueued: (categoryId: string) => boolean): Promise<void> {
    await this.events.whenLoaded();
    const { deletedCategories } = this.calendars;
    for (const category of this.starterAccountCalendars()) {
      if (!deletedCategories.isRememberedDeletedCategory(category)) continue;
      const isInUse = category.remoteId.trim() !== '' && !isDeletionQueued(category.id);
      // Something may have been created since the deletion, perhaps by another user of this device.
      if (isInUse) await deletedCategories.clearCategoryDeletionMarks(category);
      else await this.deleteAllSent(category);
    }
    await this.joinStarters();
  }

  /** Deletes an account that the user has added, with everything in it. Nothing is deleted at its server. */
  async deleteAccount(id: string): Promise<void> {
    const { accountsBeingDeleted } = this.calendars;
    const account = this.calendars.findAccount(id);
    if (!account || isPresetAccountId(id) || accountsBeingDeleted.has(id)) return;
    accountsBeingDeleted.add(id);
    try {
      const categoryIds = this.idsWithOwnEvents(account.calendars);
      await this.effects.cancelCalendarSyncTasks(id, categoryIds);
      for (const categoryId of categoryIds) await this.events.deleteEventsOfCategory(categoryId);
      await this.calendars.removeAccount(id);
    } finally {
      accountsBeingDeleted.delete(id);
    }
  }

  /** The events go first: what an interruption leaves is an empty calendar, never events without one. */
  private async deleteCategory(category: CalendarCategory, syncToServer: boolean): Promise<boolean> {
    const { id, accountId } = category;
    if (!category.isDeletable) {
      console.warn('⚠️ 分类不可删除');
      return false;
    }
    await this.readEvents();
    await this.calendars.requireStored(accountId);
    const categoryIds = this.idsWithOwnEvents([category]);
    if (!isBuiltInAccountId(accountId)) await this.effects.cancelCalendarSyncTasks(accountId, categoryIds);
    else if (syncToServer) await this.queueDeletion(category);
    else await this.calendars.deletedCategories.rememberDeletedCategory(category);
    // The user may save something into it at this very moment, and knows nothing of a deletion elsewhere.
    const takesAll = syncToServer || !isBuiltInAccountId(accountId);
    const isLost = (event: CalendarEvent) => takesAll || !isUnsyncedEvent(event);
    for (const categoryId of categoryIds) await this.events.deleteEventsOfCategory(categoryId, isLost);

    const starterId = syncToServer ? deletableBuiltInId(category) : null;
    const carrier = this.carrierOfDeletedStarters;
    await this.calendars.updateAccount(accountId, account => {
      const rest = account.copyWith({ calendars: account.calendars.filter(calendar => calendar.id !== id) });
      return starterId
        ? withDeletedStarterIds(rest, [...deletedStarterIds(rest.calendars), starterId])
        : rest;
    });
    if (starterId && carrier) await this.queueDeletedStarters(carrier);
    // What was saved into the calendar until then, by the user or from outside, would be shown nowhere.
    for (const categoryId of categoryIds) {
      if (isBuiltInAccountId(accountId))
        await this.events.moveEventsToCategory(categoryId, defaultCategoryId);
      else await this.events.deleteEventsOfCategory(categoryId);
    }
    console.info('✅ 分类删除完成');
    return true;
  }

  private async readEvents(): Promise<void> {
    try {
      await this.events.whenLoaded();
    } catch (error) {
      // Only a failed change is told by the store itself.
      if (error instanceof SqlError) this.effects.writeFailed('CalendarDeleter', error);
      throw error;
    }
  }

  private holdsUnsynced(categoryId: string): boolean {
    return this.events.eventsOfCategory(categoryId).some(isUnsyncedEvent);
  }

  /**
   * Ids of the calendars that no other account shows. Where two accounts show the same calendar of a server, its events
   * go with the last one.
   */
  private idsWithOwnEvents(categories: readonly CalendarCategory[]): readonly string[] {
    const all = this.calendars.allCalendarCategories;
    return categories
      .filter(({ id, accountId }) => all.every(other => other.id !== id || other.accountId === accountId))
      .map(({ id }) => id);
  }

  private async queueDeletion(category: CalendarCategory): Promise<void> {
    const { deletedCategories } = this.calendars;
    await deletedCategories.rememberDeletedCategory(category);
    // The cloud may have told its id meanwhile.
    const record = this.calendars.findCalendarCategory(category.id, category.accountId) ?? category;
    const events = this.events.eventsOfCategory(category.id);
    const remoteIds = events.map(({ remoteId }) => remoteId);
    try {
      await this.effects.queue([
        ...events.filter(isUnsyncedEvent).map(deletionOfEvent),
        {
          kind: 'category',
          operation: 'delete',
          id: category.id,
          record,
          previous: record,
          deletedEventRemoteIds: remoteIds.filter(remoteId => remoteId !== ''),
        },
      ]);
    } catch (error) {
      // The user hears that it failed, so the next start may not do it after all.
      await deletedCategories.clearCategoryDeletionMarks(category);
      throw error;
    }
  }

  private async queueDeletedStarters(previous: CalendarCategory): Promise<void> {
    const carrier = this.carrierOfDeletedStarters;
    if (carrier) await this.calendars.queueCategories([carrier], [previous]);
  }

  private get carrierOfDeletedStarters(): CalendarCategory | null {
    return this.calendars.findCalendarCategory(defaultCategoryId, defaultAccountId);
  }

  private async joinStarters(): Promise<void> {
    const kept = new Map<string, string>();
    for (const category of this.starterAccountCalendars()) {
      const starterId = canonicalBuiltInId(category);
      if (!starterId) continue;
      const keptId = kept.get(starterId);
      if (keptId === undefined) {
        kept.set(starterId, category.id);
        continue;
      }
      await this.events.moveEventsToCategory(category.id, keptId);
      await this.calendars.updateAccount(defaultAccountId, account => {
        const others = account.calendars.filter(calendar => calendar !== category);
        return account.copyWith({
          calendars: others.map(calendar =>
            calendar.id === keptId && calendar.remoteId === ''
              ? calendar.copyWith({ remoteId: category.remoteId })
              : calendar,
          ),
        });
      });
    }
  }

  private starterAccountCalendars(): readonly CalendarCategory[] {
    return this.calendars.findAccount(defaultAccountId)?.calendars ?? [];
  }
}

/**
 * The deletion of an event that the cloud may have in another calendar. Those that it has in the deleted one, it
 * deletes itself.
 */
function deletionOfEvent(event: CalendarEvent): RecordChange {
  const record = event.copyWith({ categoryId: defaultCategoryId });
  return { kind: 'event', operation: 'delete', id: event.id, record, previous: record };
}

function keyOf({ accountId, id }: CalendarCategory): string {
  return JSON.stringify([accountId, id]);
}

const calendarDeleterKey = new ServiceKey<CalendarDeleter>('calendarDeleter');

/** The `CalendarDeleter` that all share, made when something is first deleted. */
export function calendarDeleter(services: Services): CalendarDeleter {
  const known = services.find(calendarDeleterKey);
  if (known) return known;
  const calendars = services.get(calendarAccountManagerKey);
  const deleter = new CalendarDeleter(
    calendars,
    services.get(eventManagerKey),
    services.get(changeEffectsKey),
  );
  services.provide(calendarDeleterKey, deleter);
  return deleter;
}
