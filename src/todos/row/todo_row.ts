import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { monthDayText } from '../../calendar_core/days/date_texts.ts';
import { recurrenceExpanderKey } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { itemOpenerKey } from '../../events/range/item_opener.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { moveChecklistEntry, toggleChecklistEntry } from '../actions/checklist.ts';
import { doneDays } from '../actions/finished_series.ts';
import { starTodo } from '../actions/shared_fields.ts';
import { todoManagerKey } from '../changes/todo_manager.ts';
import { todoPlaceOf } from '../store/todo_places.ts';
import type { TodoTag } from '../store/todo_tag.ts';
import { todoTagManagerKey } from '../store/todo_tag_manager.ts';
import { todoDateLabel } from './todo_date_label.ts';

/** The rows of one page, opened and closed by hand: a row forgets all when it is scrolled out of sight. */
export type UnfoldedRows = Map<string, boolean>;

export interface TodoRowInput {
  readonly services: Services;
  /** As the list found it. The row itself shows it as it is now. */
  readonly todo: TodoItem;
  readonly unfolded: UnfoldedRows;
  readonly timeOnlyToday: boolean;
}

/** When it is due, or was done. */
export interface TodoRowDate {
  readonly text: string;
  readonly tone: keyof typeof spokenTones;
}

/** What the colour says, for those who cannot see it. */
export const spokenTones = { past: '已完成', overdue: '已过期', due: '' } as const;

/** One todo in a list; of a repeating one the day that is to be done next. */
export class TodoRowState extends ViewState<TodoRowInput> {
  todo = this.props.todo;

  override start(): void {
    const { services } = this.props;
    this.listen(services.get(todoManagerKey).revision, () => this.refresh());
    for (const source of [
      services.get(todoTagManagerKey).revision,
      services.get(appSettingsKey).settingsChanges,
      services.get(tickerKey).days,
    ]) {
      this.listen(source, () => this.update());
    }
    this.refresh();
  }

  override propsChanged(): void {
    this.refresh();
  }

  /** Id of the day that the row stands for, as the calendar knows it. */
  get entryId(): string {
    return shownDayId(this.props.services, this.todo);
  }

  get date(): TodoRowDate | null {
    const { services, timeOnlyToday, todo: found } = this.props;
    const { isCompleted } = this.todo;
    // A shorter or longer date can change the height of the row. So it waits, as the rows do, until they may move.
    const todo = isCompleted === found.isCompleted ? this.todo : found;
    if (todo.isCompleted && todo.completedAt) {
      return { text: monthDayText(todo.completedAt.toDeviceTime()), tone: 'past' };
    }
    const { today } = services.get(deviceKey).clock;
    const { localStart } = todoPlaceOf(todo, services.get(todoManagerKey).nextOccurrence);
    if (!localStart) return null;
    const isOverdue = !isCompleted && localStart.daysSince(today) < 0;
    // A tick stands for the first day that was missed, and not for today.
    const isMissed = isOverdue && todo.recurrence !== null;
    const day = todoDateLabel(localStart, { today, allDay: todo.allDay || isMissed, timeOnlyToday });
    const text = isMissed ? `${day}未完成` : day;
    return { text, tone: isCompleted ? 'past' : isOverdue ? 'overdue' : 'due' };
  }

  get tags(): readonly TodoTag[] {
    const tags = this.props.services.get(todoTagManagerKey);
    return this.todo.tagIds.flatMap(id => tags.findTag(id) ?? []);
  }

  get titleLines(): number | undefined {
    const lines = this.props.services.get(appSettingsKey).todoItemTitleLines;
    return lines === 'full' ? undefined : lines === '1' ? 1 : 2;
  }

  get isUnfolded(): boolean {
    const { unfolded, services } = this.props;
    return unfolded.get(this.todo.id) ?? services.get(appSettingsKey).todoExpandSubtasksDefault;
  }

  toggleFold(): void {
    this.update(() => this.props.unfolded.set(this.todo.id, !this.isUnfolded));
  }

  open(anchor: Anchor): void {
    const { categoryId } = this.todo;
    this.props.services.get(itemOpenerKey).openItem({ id: this.entryId, kind: 'todo', categoryId }, anchor);
  }

  async toggleStar(): Promise<void> {
    await starTodo(this.props.services, this.todo.id, !this.todo.star);
    this.refresh();
  }

  async toggleSubTask(place: number): Promise<void> {
    if (this.todo.isCompleted) return;
    await toggleChecklistEntry(this.props.services, this.todo, place);
    this.refresh();
  }

  async moveSubTask(from: number, to: number): Promise<void> {
    await moveChecklistEntry(this.props.services, this.todo, from, to);
    this.refresh();
  }

  /** A todo that is gone is shown until its list has noticed. */
  private refresh(): void {
    const { services, todo } = this.props;
    const current = services.get(todoManagerKey).getTodo(todo.id) ?? todo;
    if (current === this.todo) return;
    this.update(() => {
      this.todo = current;
    });
  }
}

/**
 * Id of the day that the row of a todo stands for. The first day of a series has the id of the series. Where all are
 * done, the last one stands for them.
 */
export function shownDayId(services: Services, todo: TodoItem): string {
  const { date } = services.get(todoManagerKey).nextOccurrence(todo);
  const day = date ?? doneDays(services.get(recurrenceExpanderKey), todo).at(-1);
  return day && todo.start && !day.isSameDay(todo.start) ? todo.occurrenceKey(day) : todo.id;
}
