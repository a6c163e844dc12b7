import type { Services } from '../../app_state/services.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { isReadOnlyCategory } from '../../events/operations/calendar_rights.ts';
import { itemEditorKey } from '../../events/operations/item_editor.ts';
import { canShareItem } from '../../events/operations/item_sharer.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { type FoundItem, isMilestone } from '../panel/find_item.ts';
import type { ItemRef } from '../panel/item_panels.ts';

export interface ItemRights {
  readonly canShare: boolean;
  readonly canEdit: boolean;
  readonly canDelete: boolean;
  readonly canSetDate: boolean;
  /** To another calendar or list. */
  readonly canMove: boolean;
}

export function itemRights(services: Services, ref: ItemRef, { item }: FoundItem): ItemRights {
  const own = {
    canShare: canShareItem(services, item),
    canEdit: services.get(itemEditorKey).canEdit(ref),
  };
  const other = services.get(agendaItemsKey).otherItem(ref.id);
  if (other) {
    const [canDelete, canSetDate] = [other.delete !== undefined, other.setDate !== undefined];
    return { ...own, canDelete, canSetDate, canMove: false };
  }
  const canDelete = !isReadOnlyCategory(services.get(calendarAccountManagerKey), item.categoryId);
  // It follows its anniversary.
  const canSetDate = canDelete && !isMilestone(item);
  const isOrdinary = item instanceof TodoItem || (item.specialData?.type ?? 'none') === 'none';
  return { ...own, canDelete, canSetDate, canMove: canSetDate && isOrdinary };
}
