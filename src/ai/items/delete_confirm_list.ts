import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { isReadOnlyCategory } from '../../events/operations/calendar_rights.ts';
import { deleteEventDay } from '../../events/operations/delete_event.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import type { SeriesScope } from '../../events/series/series_item.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { RefusedChangeError } from '../../storage/refused_change_error.ts';
import { deleteTodoDay, findTodoDay } from '../../todos/actions/delete_todo.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { ChatCard } from '../conversation/chat_card.ts';
import type { ContentOf } from '../conversation/messages.ts';
import { reasonOf } from './change_items.ts';
import { scopeOfItem } from './meant_item.ts';
import { tickedItems } from './ticked_items.ts';

/** Deletes the ticked items. Those that could not be deleted stay on the card. */
export async function confirmDeletion(
  services: Services,
  card: ChatCard<ContentOf<'deleteConfirm'>>,
): Promise<void> {
  const chosen = tickedItems(card.content);
  if (chosen.length === 0) {
    services.get(toastCenterKey).showOverlayToast('请至少选择一个日程进行删除');
    return;
  }
  await card.run(async () => {
    const gone = new Set<string>();
    const reasons = new Set<string>();
    let count = 0;
    for (const item of chosen) {
      try {
        const isEnding = card.content.endingIds?.includes(item.id);
        if (await deleteItem(services, item, isEnding ? 'future' : scopeOfItem(item))) count++;
        gone.add(item.id);
      } catch (error) {
        reasons.add(reasonOf(error));
      }
    }
    card.memory.recordDeleted(chosen.filter(({ id }) => gone.has(id)));
    const left = chosen.length - gone.size;
    if (left === 0) card.change({ isDone: true });
    else card.change({ items: card.content.items.filter(({ id }) => !gone.has(id)) });
    const texts = [
      ...(count > 0 ? [`已成功删除${count}个日程/待办。`] : []),
      ...(gone.size > count ? [`${gone.size - count} 个日程/待办已被删除。`] : []),
      ...(left > 0 ? [`有 ${left} 个没有删除：${[...reasons].join('；')}`] : []),
    ];
    card.addMessage({ kind: 'text', text: texts.join('\n') });
  });
}

/** Deletes an item, or the days of it that are meant. False when it is gone already. */
async function deleteItem(services: Services, item: AgendaItem, scope: SeriesScope): Promise<boolean> {
  if (item instanceof TodoItem) {
    const day = findTodoDay(services, item.id);
    const date = item.start ?? day?.date;
    if (!day || !date) return false;
    return services
      .get(todoManagerKey)
      .change(edit => deleteTodoDay(services, edit, { ...day, date }, scope));
  }
  if (isReadOnlyCategory(services.get(calendarAccountManagerKey), item.categoryId)) {
    throw new RefusedChangeError('只读日历不支持删除');
  }
  const { id, start } = item;
  if (item.milestoneDays === null) {
    return deleteEventDay(services, { id, date: start ?? services.get(deviceKey).clock.today }, scope);
  }
  await services.get(eventManagerKey).deleteEvent(id);
  return true;
}
