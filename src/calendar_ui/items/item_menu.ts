/*
 * Turns an item into the labelled actions of its menu, without carrying any of them out. The item
 * is looked up first, then its rights and its neighbouring repeats decide which entries stay.
 * Groups keep a fixed order, and those left without entries vanish.
 */
import type { TodoPriority } from '../../app_state/enumerations.ts';
import type { Services } from '../../app_state/services.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { calendarPagesKey } from '../page/calendar_pages.ts';
import { findItem } from '../panel/find_item.ts';
import type { ItemRef } from '../panel/item_panels.ts';
import { itemRights } from './item_rights.ts';
import { neighbourDays } from './repeat_navigation.ts';

export type ItemMenuAction =
  | 'openPage'
  | 'showInfo'
  | 'share'
  | 'complete'
  | 'reopen'
  | 'tags'
  | 'addStar'
  | 'removeStar'
  | 'priority'
  | 'moveToList'
  | 'moveToCalendar'
  | 'setDate'
  | 'nextRepeat'
  | 'previousRepeat'
  | 'reminders'
  | 'edit'
  | 'delete';

export interface ItemMenuEntry {
  readonly action: ItemMenuAction;
  readonly label: string;
  /** The priority whose colour the flag of the entry has. */
  readonly priority?: TodoPriority;
}

/** What can be done with an item, in groups. Nothing once it is gone. */
export function buildItemMenu(services: Services, ref: ItemRef): readonly (readonly ItemMenuEntry[])[] {
  const other = services.get(agendaItemsKey).otherItem(ref.id);
  // Such an item has a page of its own, and this one entry replaces the whole menu, whatever its
  // rights are. It returns before the item is looked up.
  if (other?.openLabel) return [[{ action: 'openPage', label: other.openLabel }]];
  const found = findItem(services, ref);
  if (!found) return [];

  const { canShare, canEdit, canDelete, canSetDate, canMove, reminders } = itemRights(services, ref, found);
  // Going to another repeat needs a calendar page that can show its day, so both entries are
  // missing where none is open.
  const isInCalendar = services.get(calendarPagesKey).top !== null;
  const { next, previous } = neighbourDays(services, found);
  const groups: readonly (readonly (ItemMenuEntry | false)[])[] = [
    [{ action: 'showInfo', label: '显示简介' }],
    [canShare && { action: 'share', label: '分享' }],
    found.item instanceof TodoItem ? todoEntries(found.item) : [],
    [canMove && { action: ref.kind === 'todo' ? 'moveToList' : 'moveToCalendar', label: '移动' }],
    [canSetDate && { action: 'setDate', label: '设置日期…' }],
    [
      isInCalendar && next !== null && { action: 'nextRepeat', label: '前往下一个重复' },
      isInCalendar && previous !== null && { action: 'previousRepeat', label: '前往上一个重复' },
    ],
    [reminders !== null && { action: 'reminders', label: reminders }],
    [canEdit && { action: 'edit', label: '编辑' }, canDelete && { action: 'delete', label: '删除' }],
  ];
  // The refused entries have to go first: a group holding only `false` becomes empty by that, and
  // the second filter then drops it. For an event without neighbours, `[false, false]` becomes
  // `[]` and disappears.
  return groups.map(group => group.filter(entry => entry !== false)).filter(group => group.length > 0);
}

/** The entries of a todo. 标记完成 ticks the day that was pressed. */
function todoEntries(todo: TodoItem): readonly ItemMenuEntry[] {
  return [
    todo.isCompletedFor()
      ? { action: 'reopen', label: '取消完成' }
      : { action: 'complete', label: '标记完成' },
    { action: 'tags', label: '标签' },
    todo.star ? { action: 'removeStar', label: '取消星标' } : { action: 'addStar', label: '星标' },
    { action: 'priority', label: '优先级', priority: todo.priority },
  ];
}
