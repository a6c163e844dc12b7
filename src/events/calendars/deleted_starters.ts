import { decodeJsonObject } from '../../base/text/json_object.ts';
import { defaultCategoryId, deletableStarterIds } from './built_in_calendars.ts';
import type { CalendarAccount } from './calendar_account.ts';

// Which starters the user has deleted travels with the default calendar, in place of a server's ctag, so that no other
// device brings them back.

export function deletedStarterIds(account: CalendarAccount): readonly string[] {
  const marker = account.calendars.find(({ id }) => id === defaultCategoryId)?.ctag;
  const ids = decodeJsonObject(marker)?.deletedMutableStarterIds;
  return Array.isArray(ids) ? deletableStarterIds.filter(id => ids.includes(id)) : [];
}

export function withDeletedStarterIds(account: CalendarAccount, ids: readonly string[]): CalendarAccount {
  const deleted = deletableStarterIds.filter(id => ids.includes(id)).sort();
  const ctag = deleted.length === 0 ? '' : JSON.stringify({ version: 1, deletedMutableStarterIds: deleted });
  const calendars = account.calendars.map(category =>
    category.id === defaultCategoryId && (category.ctag ?? '') !== ctag
      ? category.copyWith({ ctag })
      : category,
  );
  return account.copyWith({ calendars });
}
