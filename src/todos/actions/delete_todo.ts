import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { statutoryDayTableKey } from '../../calendar_core/days/statutory_day_table.ts';
import { recurrenceExpanderKey } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { hasShownDay } from '../../events/operations/delete_event.ts';
import { chooseDeletionScope } from '../../events/operations/series_scope.ts';
import { occurrenceStartOf } from '../../events/series/occurrence_ref.ts';
import type { SeriesScope } from '../../events/series/series_item.ts';
import { removeTodoOccurrence } from '../../events/series/todo_series.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { TodoEdit } from '../changes/todo_edit.ts';
import { todoManagerKey } from '../changes/todo_manager.ts';
import { withFinishedMark } from './finished_series.ts';

/**
 * Deletes a todo, or of a repeating one the days that the user chooses. False when nothing was deleted: the user has
 * turned away, or has been told why.
 */
export async function deleteTodoWithScope(services: Services, id: string): Promise<boolean> {
  const refuse = () => {
    services.get(toastCenterKey).showOverlayToast('这条待办已被删除');
    return false;
  };
  const day = findTodoDay(services, id);
  if (!day) return refuse();
  const scope = await chooseDeletionScope(services, { ...day, kindLabel: '待办' });
  if (!scope) return false;
  const isDeleted = await storedOrTold(services, () =>
    services.get(todoManagerKey).change(edit => deleteTodoDay(services, edit, day, scope)),
  );
  if (isDeleted) services.get(toastCenterKey).say(`已删除，${day.title}`);
  return isDeleted === false ? refuse() : isDeleted === true;
}

interface TodoDay {
  /** The id under which the day is shown. */
  readonly id: string;
  readonly title: string;
  readonly date: DateTime;
  readonly series: TodoItem;
}

/** The day of a todo that an id stands for. Null when the todo is gone. */
export function findTodoDay(services: Services, id: string): TodoDay | null {
  const todos = services.get(todoManagerKey);
  const shown = todos.getTodo(id);
  if (!shown) return null;
  const { occurrenceDate, series } = occurrenceStartOf(shown, other => todos.getTodo(other));
  // A todo without a date has no days to tell apart.
  const date = occurrenceDate ?? services.get(deviceKey).clock.today;
  return series && { id, title: shown.title, date, series };
}

/**
 * Deletes the day, or all days that are meant, from the series as it is stored by now. False when it has no such day
 * any more.
 */
export function deleteTodoDay(
  services: Services,
  edit: TodoEdit,
  { id, date, series }: TodoDay,
  scope: SeriesScope,
): boolean {
  const expander = services.get(recurrenceExpanderKey);
  const context = { expander, statutoryDays: services.get(statutoryDayTableKey) };
  const stored = edit.getTodo(series.id);
  if (!stored || (scope !== 'all' && !hasShownDay(expander, stored, { id, date }))) return false;
  const writes = removeTodoOccurrence(context, { series: stored, date, scope });
  const { now } = services.get(deviceKey).clock;
  const updated = writes.updated.map(todo => withFinishedMark(expander, todo, now));
  edit.apply({ ...writes, updated });
  return true;
}
