import { decodeJsonObject } from '../../base/text/json_object.ts';
import { defaultCategoryId, deletableBuiltInId, deletableStarterIds } from './built_in_calendars.ts';
import type { CalendarAccount } from './calendar_account.ts';
import type { CalendarCategory } from './calendar_category.ts';

// The default calendar also carries which starters the user has deleted, in place of a server's ctag, so that no other
// device brings them back.

/** The ids of the deleted starters. `calendars` are those of the user's own account. */
export function deletedStarterIds(calendars: readonly CalendarCategory[]): readonly string[] {
  const carrier = calendars.find(({ id }) => id === defaultCategoryId);
  return carrier ? idsIn(carrier) : [];
}

export function withDeletedStarterIds(account: CalendarAccount, ids: readonly string[]): CalendarAccount {
  const ctag = markerOf(ids);
  const calendars = account.calendars.map(category =>
    category.id === defaultCategoryId && (category.ctag ?? '') !== ctag
      ? category.copyWith({ ctag, syncStatus: 'pending' })
      : category,
  );
  return account.copyWith({ calendars });
}

/** Joins what a calendar that was changed on two devices says of deleted starters: what either has deleted stays so. */
export function withDeletionsOf(
  category: CalendarCategory,
  versions: readonly CalendarCategory[],
): CalendarCategory {
  return category.id === defaultCategoryId
    ? category.copyWith({ ctag: markerOf(versions.flatMap(idsIn)) })
    : category;
}

/** Takes out the deletions of starters that the cloud has: they are there again. */
export function withoutDeletionsOf(
  category: CalendarCategory,
  present: readonly CalendarCategory[],
): CalendarCategory {
  const ids = idsIn(category);
  const isBack = (id: string) =>
    present.some(other => other.remoteId !== '' && deletableBuiltInId(other) === id);
  return category.id === defaultCategoryId && ids.some(isBack)
    ? category.copyWith({ ctag: markerOf(ids.filter(id => !isBack(id))) })
    : category;
}

function idsIn({ ctag }: CalendarCategory): readonly string[] {
  const ids = decodeJsonObject(ctag)?.deletedMutableStarterIds;
  return Array.isArray(ids) ? deletableStarterIds.filter(id => ids.includes(id)) : [];
}

function markerOf(ids: readonly string[]): string {
  const deleted = deletableStarterIds.filter(id => ids.includes(id)).sort();
  return deleted.length === 0 ? '' : JSON.stringify({ version: 1, deletedMutableStarterIds: deleted });
}
