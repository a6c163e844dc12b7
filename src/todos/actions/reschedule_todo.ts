import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { nearDateText } from '../../calendar_core/days/date_texts.ts';
import { noSchedule, type TodoItem } from '../../events/model/todo_item.ts';
import { withFittingReminders } from '../../events/operations/default_reminders.ts';
import { moveOccurrenceWithScope } from '../../events/operations/move_occurrence.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { changeByHand } from '../../ui_common/feedback/change_by_hand.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { todoManagerKey } from '../changes/todo_manager.ts';
import { changeTodo } from './save_todo.ts';

/**
 * Gives a todo, or days of a repeating one, another day at the same time, or none. Without a date before, it then lasts all
 * day. False when nothing was changed: the user has turned away, or has been told why.
 */
export async function rescheduleTodo(services: Services, id: string, day: DateTime | null): Promise<boolean> {
  const todo = services.get(todoManagerKey).getTodo(id);
  if (todo?.start && day) {
    const shown = services.get(agendaItemsKey).toViewEntry(todo);
    const days = day.daysSince(shown.start);
    return days !== 0 && moveOccurrenceWithScope(services, shown, { start: shown.start.addDays(days) });
  }
  const change = (stored: TodoItem) =>
    day
      ? withFittingReminders(services, stored, stored.copyWith({ start: day.date, allDay: true }))
      : stored.copyWith({ ...noSchedule, exDates: null, specialData: null, reminders: [] });
  const { today } = services.get(deviceKey).clock;
  const told = day ? `已改到${nearDateText(day, today)}` : '已清除日期';
  const outcome = await storedOrTold(services, () =>
    changeByHand(
      services,
      async () => (todo ? changeTodo(services, todo, { isRescheduled: true, change }) : 'gone'),
      outcome => (outcome === 'saved' ? told : null),
    ),
  );
  if (outcome === 'gone') services.get(toastCenterKey).showOverlayToast('这条待办已被删除');
  return outcome === 'saved';
}
