import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { Changes } from '../../base/record/record_fields.ts';
import { calendarMoveLockKey } from '../../cloud/calendar_move_lock.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { type TodoFields, TodoItem } from '../../events/model/todo_item.ts';
import { isReadOnlyCategory } from '../../events/operations/calendar_rights.ts';
import { changeEventDay } from '../../events/operations/save_event.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import { occurrenceStartOf } from '../../events/series/occurrence_ref.ts';
import type { SeriesItem, SeriesScope } from '../../events/series/series_item.ts';
import { RefusedChangeError } from '../../storage/refused_change_error.ts';
import { changeTodoDay } from '../../todos/actions/save_todo.ts';
import { findItemById } from '../conversation/candidate_items.ts';
import { scopeOfItem } from './meant_item.ts';

interface ItemChange {
  /** Changes the item, or its day, as it is stored by then. */
  readonly change: <Item extends SeriesItem<Item>>(item: Item) => Item;
  /** Fields that only todos have. */
  readonly todoFields?: Changes<TodoFields>;
  readonly scope?: SeriesScope | undefined;
}

/**
 * Changes a stored item and gives what has become of it: a day of a series may be an item of its own by then. An error
 * tells the user why not.
 */
export async function changeItem(
  services: Services,
  item: AgendaItem,
  { change, todoFields = {}, scope = scopeOfItem(item) }: ItemChange,
): Promise<AgendaItem> {
  const { seriesId, occurrenceDate } = occurrenceStartOf(item, id => findItemById(services, id));
  // The day matters to a series only; a todo without a date has none.
  const day = { seriesId, date: occurrenceDate ?? services.get(deviceKey).clock.today, scope };
  if (item instanceof TodoItem) {
    const changed = await changeTodoDay(services, day, {
      isRescheduled: true,
      change: todo => change(todo).copyWith(todoFields),
    });
    if (changed) return changed;
    throw new RefusedChangeError('这条待办已被删除');
  }
  const reason = reasonAgainst(services, item, seriesId);
  if (reason !== null) throw new RefusedChangeError(reason);
  const changed = await changeEventDay(services, day, change);
  if (changed) return changed;
  throw new RefusedChangeError('这个日程已被删除');
}

/** Tells why the user may not change an event by hand either; null when they may. */
export function reasonAgainst(services: Services, event: CalendarEvent, seriesId: string): string | null {
  if (event.milestoneDays !== null) return '天数纪念不能单独修改';
  if (services.get(calendarMoveLockKey).isEventMoving(seriesId)) return '该日程正在移动，请等待完成';
  const isReadOnly = isReadOnlyCategory(services.get(calendarAccountManagerKey), event.categoryId);
  return isReadOnly ? '只读日历不支持编辑' : null;
}
