import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { reportFeatureAction, usageEventsKey } from '../../app_state/usage_events.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { statutoryDayTableKey } from '../../calendar_core/days/statutory_day_table.ts';
import { recurrenceExpanderKey } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { hasEdits } from '../../events/operations/edited_fields.ts';
import { endsBeforeStart, ruleFromStart } from '../../events/operations/item_dates.ts';
import type { SaveOutcome } from '../../events/operations/save_event.ts';
import { chooseSeriesScope } from '../../events/operations/series_scope.ts';
import { tellWhereMoved } from '../../events/operations/tell_where_hidden.ts';
import { occurrenceStartOf } from '../../events/series/occurrence_ref.ts';
import { hasNewRepeat, todoSeriesFieldsChanged } from '../../events/series/schedule_changes.ts';
import { daysOfSeries } from '../../events/series/series_days.ts';
import type { SeriesScope } from '../../events/series/series_item.ts';
import { changeTodoOccurrence } from '../../events/series/todo_series.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { todoManagerKey } from '../changes/todo_manager.ts';
import { withTodoEdits } from '../changes/with_todo_edits.ts';
import { withFinishedMark } from './finished_series.ts';

export async function saveNewTodo(services: Services, todo: TodoItem): Promise<SaveOutcome> {
  if (!isSound(services, todo)) return 'refused';
  const recurrence = ruleFromStart(todo, services.get(statutoryDayTableKey));
  const trackingLink = recurrence && todo.trackingLink;
  await services.get(todoManagerKey).addTodo(todo.copyWith({ recurrence, trackingLink }));
  return 'saved';
}

/**
 * Stores what was changed in the form of a todo. Where the dates have changed, it asks which days of a series are
 * meant. Both are the todo, or one of its days, as its form had it; a day comes with the rule of its series.
 */
export async function saveEditedTodo(
  services: Services,
  opened: TodoItem,
  edited: TodoItem,
): Promise<SaveOutcome> {
  if (!services.get(todoManagerKey).getTodo(opened.id)) return 'gone';
  if (!hasEdits(opened, edited)) return 'saved';
  if (!isSound(services, edited)) return 'refused';
  const outcome = await changeTodo(services, opened, {
    isRescheduled: todoSeriesFieldsChanged(opened, edited),
    hasNewRepeat: hasNewRepeat(opened, edited),
    change: todo => withTodoEdits(todo, opened, edited),
  });
  if (outcome === 'saved') reportFeatureAction(services.get(usageEventsKey), 'todo', 'save_edit');
  return outcome;
}

interface TodoChange {
  /** Whether its dates change: the user is then asked which days are meant. Otherwise the whole series is. */
  readonly isRescheduled: boolean;
  readonly hasNewRepeat?: boolean;
  /** Called with the todo, or its day, as it is stored by then. */
  readonly change: (todo: TodoItem) => TodoItem;
}

/** Changes a todo, of a repeating one the days that are meant. `shown` is the todo or one of its days. */
export async function changeTodo(
  services: Services,
  shown: TodoItem,
  { isRescheduled, change, ...question }: TodoChange,
): Promise<SaveOutcome> {
  const todos = services.get(todoManagerKey);
  const { seriesId, occurrenceDate, series } = occurrenceStartOf(shown, id => todos.getTodo(id));
  if (!series) return 'gone';

  const isAsked = series.recurrence !== null && isRescheduled && !todos.detached;
  const scope = isAsked ? await chooseSeriesScope(services, '待办', { ...question, series }) : 'all';
  if (!scope) return 'refused';
  // A todo without a date has no days to tell apart.
  const date = occurrenceDate ?? services.get(deviceKey).clock.today;
  let edited = shown;
  const stored = await changeTodoDay(
    services,
    { seriesId, date, scope },
    {
      isRescheduled,
      change: todo => {
        edited = change(todo);
        return edited;
      },
    },
  );
  if (!stored) return 'gone';
  tellWhereMoved(services, { shown, edited, stored });
  return 'saved';
}

interface ChangedDay {
  readonly seriesId: string;
  readonly date: DateTime;
  readonly scope: SeriesScope;
}

/** Changes a day of a todo. Gives what the day has become, which may be a todo of its own now; null when it is gone. */
export function changeTodoDay(
  services: Services,
  { seriesId, date, scope }: ChangedDay,
  { isRescheduled, change }: TodoChange,
): Promise<TodoItem | null> {
  const { now } = services.get(deviceKey).clock;
  const expander = services.get(recurrenceExpanderKey);
  const context = { expander, statutoryDays: services.get(statutoryDayTableKey) };
  return services.get(todoManagerKey).change(edit => {
    const stored = edit.getTodo(seriesId);
    const isDayGone = stored?.recurrence && daysOfSeries(expander, stored, date, date).length === 0;
    if (!stored || isDayGone) return null;
    const writes = changeTodoOccurrence(context, { series: stored, date, scope, edit: change });
    const marked = (todo: TodoItem) => (isRescheduled ? withFinishedMark(expander, todo, now) : todo);
    const added = writes.added.map(marked);
    edit.apply({ ...writes, added, updated: writes.updated.map(marked) });
    return added[0] ?? edit.getTodo(seriesId);
  });
}

/** Whether a todo can be stored as it is. If not, the user hears why. */
function isSound(services: Services, todo: TodoItem): boolean {
  const toasts = services.get(toastCenterKey);
  if (todo.title === '') toasts.showOverlayToast('请输入待办任务标题');
  else if (endsBeforeStart(todo)) toasts.showOverlayToast('结束时间不能早于开始时间');
  else return true;
  return false;
}
