import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { statutoryDayTableKey } from '../../calendar_core/days/statutory_day_table.ts';
import { recurrenceExpanderKey } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { hasShownDay } from '../../events/operations/delete_event.ts';
import { chooseDeletionScope } from '../../events/operations/series_scope.ts';
import { storedOrTold } from '../../events/operations/stored_or_told.ts';
import { occurrenceStartOf } from '../../events/series/occurrence_ref.ts';
import { removeTodoOccurrence } from '../../events/series/todo_series.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { todoManagerKey } from '../changes/todo_manager.ts';
import { withFinishedMark } from './finished_series.ts';

/**
 * Deletes a todo, or of a repeating one the days that the user chooses. False when nothing was deleted: the user has
 * turned away, or has been told why.
 */
export async function deleteTodoWithScope(services: Services, id: string): Promise<boolean> {
  const todos = services.get(todoManagerKey);
  const { clock } = services.get(deviceKey);
  const refuse = () => {
    services.get(toastCenterKey).showOverlayToast('这个待办已被删除');
    return false;
  };
  const shown = todos.getTodo(id);
  const { seriesId, occurrenceDate, series } = shown
    ? occurrenceStartOf(shown, other => todos.getTodo(other))
    : {};
  if (!shown || !seriesId || !series) return refuse();

  // A todo without a date has no days to tell apart.
  const date = occurrenceDate ?? clock.today;
  const scope = await chooseDeletionScope(services.get(presenterKey), {
    ...{ series, date, title: shown.title, kindLabel: '待办' },
  });
  if (!scope) return false;

  const expander = services.get(recurrenceExpanderKey);
  const context = { expander, statutoryDays: services.get(statutoryDayTableKey) };
  const isDeleted = await storedOrTold(services, () =>
    todos.change(edit => {
      const stored = edit.getTodo(seriesId);
      if (!stored || (scope !== 'all' && !hasShownDay(expander, stored, { id, date }))) return false;
      const writes = removeTodoOccurrence(context, { series: stored, date, scope });
      const updated = writes.updated.map(todo => withFinishedMark(expander, todo, clock.now));
      edit.apply({ ...writes, updated });
      return true;
    }),
  );
  return isDeleted === false ? refuse() : isDeleted === true;
}
