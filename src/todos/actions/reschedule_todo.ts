import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { noSchedule } from '../../events/model/todo_item.ts';
import { moveOccurrenceWithScope } from '../../events/operations/move_occurrence.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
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
  const changes = day
    ? { start: day.date, allDay: true }
    : { ...noSchedule, exDates: null, specialData: null, reminders: [] };
  const outcome = await storedOrTold(services, async () =>
    todo
      ? changeTodo(services, todo, {
          isRescheduled: true,
          change: stored => stored.copyWith(changes),
        })
      : 'gone',
  );
  if (outcome === 'gone') services.get(toastCenterKey).showOverlayToast('这条待办已被删除');
  return outcome === 'saved';
}
