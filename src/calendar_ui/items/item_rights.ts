/*
 * Decides what a user may do with a found item, for the menu to offer. Sharing, editing and the
 * reminder label are worked out alike for all items. The other rights depend on where the item is
 * kept: a foreign source grants them by the methods it has, and for the rest the category decides.
 */
import type { Services } from '../../app_state/services.ts';
import { subscriptionAccountId } from '../../events/calendars/built_in_calendars.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { isReadOnlyCategory } from '../../events/operations/calendar_rights.ts';
import { itemEditorKey } from '../../events/operations/item_editor.ts';
import { canShareItem } from '../../events/operations/item_sharer.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { isBuiltinDayItem } from '../../events/range/builtin_day_key.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import { type FoundItem, isMilestone } from '../panel/find_item.ts';
import type { ItemRef } from '../panel/item_panels.ts';

export interface ItemRights {
  readonly canShare: boolean;
  readonly canEdit: boolean;
  readonly canDelete: boolean;
  readonly canSetDate: boolean;
  /** Whether the item can be moved to another calendar or list. */
  readonly canMove: boolean;
  /** The menu's entry for reminders, where an item allows no other change. Null for other items. */
  readonly reminders: '设置提醒' | '编辑提醒' | null;
}

export function itemRights(services: Services, ref: ItemRef, { item }: FoundItem): ItemRights {
  const own = {
    canShare: canShareItem(services, item),
    canEdit: services.get(itemEditorKey).canEdit(ref),
    reminders: remindersLabel(services, item),
  };
  const other = services.get(agendaItemsKey).otherItem(ref.id);
  if (other) {
    // The presence of a method is the permission: a source without `setDate` gets no entry for the
    // date.
    const [canDelete, canSetDate] = [other.delete !== undefined, other.setDate !== undefined];
    return { ...own, canDelete, canSetDate, canMove: false };
  }
  const canDelete = !isReadOnlyCategory(services.get(calendarAccountManagerKey), item.categoryId);
  // A milestone follows its anniversary.
  const canSetDate = canDelete && !isMilestone(item);
  // Missing special data counts as `none`. A birthday therefore isn't ordinary: it keeps
  // `canSetDate` in a writable calendar but not `canMove`.
  const isOrdinary = item instanceof TodoItem || (item.specialData?.type ?? 'none') === 'none';
  return { ...own, canDelete, canSetDate, canMove: canSetDate && isOrdinary };
}

function remindersLabel(services: Services, item: AgendaItem): ItemRights['reminders'] {
  // Built-in days come first, whatever their category. An empty list of reminders reads as 设置提醒,
  // the same as none.
  if (isBuiltinDayItem(item)) return item.reminders?.length ? '编辑提醒' : '设置提醒';
  const calendars = services.get(calendarAccountManagerKey);
  const isSubscribed = calendars.findCalendarCategory(item.categoryId)?.accountId === subscriptionAccountId;
  // Both conditions are needed: a writable subscribed calendar gets null, and so does a read-only
  // calendar of another account.
  return isSubscribed && isReadOnlyCategory(calendars, item.categoryId) ? '编辑提醒' : null;
}
