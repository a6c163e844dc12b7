import { SerialQueue } from '../../base/async/serial_queue.ts';
import { decodeJsonObject } from '../../base/text/json_object.ts';
import { parseInteger } from '../../base/text/stored_values.ts';
import type { Preferences } from '../../platform/preferences.ts';
import {
  defaultAccountId,
  deletableBuiltInId,
  isBuiltInAccountId,
  specialAccountId,
} from './built_in_calendars.ts';
import type { CalendarCategory } from './calendar_category.ts';

const namesKey = 'deleted_calendar_category_names_v1';
const remoteIdsKey = 'deleted_calendar_category_remote_ids_v1';
const stableIdsKey = 'deleted_calendar_category_stable_ids_v1';

/**
 * Remembers which calendars the user has deleted, so that the cloud does not bring them back. A calendar is known again
 * by its cloud id, or as one of the starters, never by its name: the user may have several of one name.
 */
export class DeletedCategories {
  private readonly writes = new SerialQueue();

  constructor(private readonly preferences: Preferences) {}

  async rememberDeletedCategory(category: CalendarCategory): Promise<void> {
    const scope = currentUserStorageScope(this.preferences);
    // For whoever is signed out, the default calendar alone says which starters are gone.
    if (scope === null && deletableBuiltInId(category)) return;
    await this.change(category, (entries, value) => [
      ...new Set([...entries, entryOf(scope, category.accountId, value)]),
    ]);
  }

  isRememberedDeletedCategory(category: CalendarCategory, { matchRemoteId = true } = {}): boolean {
    const { accountId, remoteId } = category;
    if (!isBuiltInAccountId(accountId)) return false;
    const starterId = deletableBuiltInId(category);
    return (
      (matchRemoteId && this.holds(remoteIdsKey, accountId, remoteId.trim())) ||
      (starterId !== null && this.holds(stableIdsKey, accountId, starterId))
    );
  }

  /** Whether the user has deleted the calendar with this cloud id. */
  isDeletedRemoteId(remoteId: string): boolean {
    return [defaultAccountId, specialAccountId].some(id => this.holds(remoteIdsKey, id, remoteId));
  }

  async clearCategoryDeletionMarks(category: CalendarCategory): Promise<void> {
    await this.change(category, (entries, value) => {
      const marks = this.entriesFor(category.accountId, value);
      return entries.filter(entry => !marks.includes(entry));
    });
  }

  /** Forgets the names when an account leaves the device: only its ids are still asked for. */
  forgetNames(): Promise<void> {
    return this.writes.run(() => this.preferences.write({ [namesKey]: null }));
  }

  private holds(key: string, accountId: string, value: string): boolean {
    const entries = this.preferences.getStrings(key) ?? [];
    return value !== '' && this.entriesFor(accountId, value).some(entry => entries.includes(entry));
  }

  /** The entries that say the same of this value: by whoever is signed in now, or by nobody in particular. */
  private entriesFor(accountId: string, value: string): readonly string[] {
    const scope = currentUserStorageScope(this.preferences);
    return [entryOf(scope, accountId, value), entryOf(null, accountId, value)];
  }

  private async change(
    category: CalendarCategory,
    change: (entries: readonly string[], value: string) => readonly string[],
  ): Promise<void> {
    if (!isBuiltInAccountId(category.accountId)) return;
    const values = [
      [namesKey, category.name.trim()],
      [remoteIdsKey, category.remoteId.trim()],
      [stableIdsKey, deletableBuiltInId(category) ?? ''],
    ] as const;
    await this.writes.run(async () => {
      const lists = values.flatMap(([key, value]) => {
        const entries = this.preferences.getStrings(key) ?? [];
        const changed = value === '' ? entries : change(entries, value);
        return changed.length === entries.length ? [] : [[key, changed] as const];
      });
      if (lists.length > 0) await this.preferences.write(Object.fromEntries(lists));
    });
  }
}

function entryOf(scope: string | null, accountId: string, value: string): string {
  return [...(scope === null ? [] : [scope]), accountId, value].join('::');
}

/**
 * Begins the entries of one user, to set apart what each user of this device has deleted. Null when nobody is signed
 * in.
 */
export function currentUserStorageScope(preferences: Preferences): string | null {
  const id = decodeJsonObject(preferences.getString('auth_user_info'))?.id;
  const userId = typeof id === 'number' ? Math.trunc(id) : parseInteger(id);
  return userId !== null && userId > 0 ? `user:${userId}` : null;
}
