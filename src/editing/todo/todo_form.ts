import { deviceKey } from '../../app_state/device_services.ts';
import type { TodoPriority } from '../../app_state/enumerations.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { Apart } from '../../base/record/merge_named.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import type { Clock } from '../../base/time/clock.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { FormDates } from '../../calendar_core/typed_dates/form_dates.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import type { TrackingLink } from '../../events/model/tracking_link.ts';
import { openedItem } from '../../events/operations/opened_item.ts';
import type { SaveOutcome } from '../../events/operations/save_event.ts';
import { newPlaceOf, tellWhereHidden } from '../../events/operations/tell_where_hidden.ts';
import { occurrenceStartOf } from '../../events/series/occurrence_ref.ts';
import { noItemDates } from '../../form_parts/date_section/item_dates.ts';
import { playCompletionSound } from '../../reminders/sounds/completion_sound.ts';
import { saveEditedTodo, saveNewTodo } from '../../todos/actions/save_todo.ts';
import {
  defaultTodoFormTagIds,
  defaultTodoListId,
  defaultTodoPriority,
  rememberedChoice,
  type TodoChoice,
} from '../../todos/actions/todo_defaults.ts';
import { taskBreakdownKey } from '../../todos/breakdown/task_breakdown.ts';
import { mergeChecklists } from '../../todos/changes/merge_checklists.ts';
import { mergeRelations } from '../../todos/changes/merge_relations.ts';
import { type TodoManager, todoManagerKey } from '../../todos/changes/todo_manager.ts';
import { todoAccountStoreKey } from '../../todos/store/todo_account_store.ts';
import { inboxListId } from '../../todos/store/todo_list.ts';
import { type TodoTagManager, todoTagManagerKey } from '../../todos/store/todo_tag_manager.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { ItemForm } from '../form/item_form.ts';
import type { CommonReminderDraft } from '../templates/common_reminder_draft.ts';
import { commonReminderTemplates } from '../templates/common_reminder_templates.ts';
import { SubTasks } from './sub_tasks.ts';

export interface TodoFormInput {
  /** The id of a stored todo or one of its days ("ID__2026-03-01"); none for a new one. All else is for new ones. */
  readonly id?: string | undefined;
  /** When the todo begins. Without it the todo has no date. */
  readonly start?: DateTime | undefined;
  /** Whether it is for the whole day; when missing, as the user has set it for new items. */
  readonly allDay?: boolean | undefined;
  /** The title, which is read like a typed one. */
  readonly text?: string | undefined;
  readonly listId?: string | undefined;
  /** Tags of the todo, beside those that every new one gets. */
  readonly tagIds?: readonly string[] | undefined;
  readonly priority?: TodoPriority | undefined;
}

/** What is typed and chosen for one todo, or for several new ones in a row. */
export class TodoFormState extends ItemForm<TodoItem> {
  priority: TodoPriority = 'none';
  star = false;
  areSubTasksShown = false;
  /** The tracker in which the ticks of the todo are recorded, as long as it repeats. */
  trackingLink: TrackingLink | null = null;
  readonly subTasks = new SubTasks(() => this.changed());

  private readonly firstDates: Pick<TodoFormInput, 'start' | 'allDay'>;
  private chosenListId = '';
  private chosenTagIds: readonly string[] = [];
  /** Tags that the cloud gave the todo and that have not arrived yet. */
  private unknownTagIds: readonly string[] = [];
  private readonly clock: Clock;
  private readonly todos: TodoManager;
  private readonly tags: TodoTagManager;

  constructor(services: Services, { id, start, allDay, text, ...choices }: TodoFormInput = {}) {
    const todos = services.get(todoManagerKey);
    const stored = id ? openedItem(id, other => todos.getTodo(other)) : null;
    const item = stored ?? newTodo(services, choices);
    super(services, { kind: 'todo', item, isStored: stored !== null, items: () => todos.todos });
    this.todos = todos;
    this.firstDates = { start, allDay };
    this.clock = services.get(deviceKey).clock;
    this.tags = services.get(todoTagManagerKey);
    if (!stored && start) {
      this.section.begin(this.firstDates);
      this.opened = this.opened.copyWith(this.section.fields);
    }
    this.open(text);
  }

  /** The id of the todo, or of its day, that is edited. */
  get id(): string {
    return this.opened.id;
  }

  /** The list of the todo. A new one whose list was deleted meanwhile is in the inbox. */
  get listId(): string {
    const { chosenListId: id } = this;
    const isKnown = this.services.get(todoAccountStoreKey).findTodoList(id) !== null;
    return isKnown || !this.isNew ? id : inboxListId;
  }

  /** The tags of the todo, without those that were deleted meanwhile. */
  get tagIds(): readonly string[] {
    return this.chosenTagIds.filter(id => this.tags.findTag(id) || this.unknownTagIds.includes(id));
  }

  override get words(): readonly string[] {
    return [...super.words, ...this.subTasks.texts];
  }

  get isCompleted(): boolean {
    const day = this.opened.start;
    return this.todos.getTodo(this.id)?.isCompletedFor(day) ?? this.opened.isCompletedFor(day);
  }

  choose(choice: TodoChoice): void {
    this.chosenListId = choice.listId ?? this.chosenListId;
    this.chosenTagIds = choice.tagIds ?? this.chosenTagIds;
    this.priority = choice.priority ?? this.priority;
    this.changed();
  }

  setTrackingLink(link: TrackingLink | null): void {
    this.trackingLink = link;
    this.changed();
  }

  /** Switches the star. A stored todo has it at once, as everywhere else. */
  async toggleStar(): Promise<void> {
    this.star = !this.star;
    this.changed();
    if (this.isNew) return;
    const { star, opened } = this;
    const { seriesId } = occurrenceStartOf(opened, id => this.todos.getTodo(id));
    try {
      const stored = await this.todos.updateTodo(seriesId, todo => todo.copyWith({ star }));
      if (stored) this.opened = this.opened.copyWith({ star });
      else this.services.get(toastCenterKey).showOverlayToast('未找到循环待办主任务，无法更新');
    } catch (error) {
      this.tellOf(error);
    }
    this.star = this.opened.star;
    this.changed();
  }

  /** Shows or hides the dates. A todo without a date gets one. */
  override toggleDates(): void {
    if (this.section.hasDate) {
      super.toggleDates();
      return;
    }
    this.areDatesShown = true;
    this.section.begin(this.firstDates);
  }

  toggleSubTasks(): void {
    this.areSubTasksShown = !this.areSubTasksShown;
    this.revision.increment();
  }

  toggleSubTask(key: number): void {
    this.subTasks.toggle(key, this.clock.now);
    if (this.subTasks.rows.some(row => row.key === key && row.item.isCompleted)) {
      playCompletionSound(this.services);
    }
  }

  addSubTask(): void {
    this.subTasks.add(this.clock.now);
  }

  /** Adds the steps that are proposed for the title to those that are there. */
  async breakDownIntoSubtasks(signal: AbortSignal): Promise<void> {
    const { id } = this;
    const title = this.title.parsedInputTitle();
    const breakdown = this.services.get(taskBreakdownKey);
    const steps = title === '' ? [] : await breakdown.requestTaskBreakdown(title, signal);
    // The form may hold the next todo by now.
    if (signal.aborted || this.isBusy || this.id !== id) return;
    if (steps.length > 0) this.subTasks.addAll(steps);
    else this.services.get(toastCenterKey).showOverlayToast('分解失败，请完善标题或稍后重试');
  }

  /** Fills in what a template proposes. A title that was typed stays, but for its dates: those of the template hold now. */
  takeTemplate({ title, date, recurrence, reminders }: CommonReminderDraft): void {
    const typed = this.title.parsedInputTitle();
    const isTyped = typed !== '' && !commonReminderTemplates.some(known => known.title === typed);
    this.section.take({ ...noItemDates, start: date, end: date, allDay: true, recurrence }, reminders);
    this.title.setText(isTyped ? typed : title);
    this.areDatesShown = true;
    this.changed();
  }

  override async save(): Promise<boolean> {
    const { isNew } = this;
    const isSaved = await super.save();
    if (isSaved && isNew) tellWhereHidden(this.services, newPlaceOf(this.edited('')));
    return isSaved;
  }

  /** Saves a new todo and goes on with the next one. List, tags and priority stay. */
  async saveAndGoOn(): Promise<boolean> {
    const sent = this.title.text;
    if (!(await super.save())) return false;
    const { text } = this.title;
    this.opened = new TodoItem({ listId: this.listId, tagIds: this.tagIds, priority: this.priority });
    this.areDatesShown = false;
    this.areSubTasksShown = false;
    this.clear();
    // Whoever types fast has begun the next one already, behind the sent one or in its place.
    const next = text.startsWith(sent) ? text.slice(sent.length) : text;
    if (!sent.startsWith(text)) this.title.onTextChanged(next);
    return true;
  }

  /** Shows the dates that the title was understood to mean, so that they can be seen and changed. */
  protected override takeTypedDates(dates: FormDates): void {
    const before = this.section.dates;
    super.takeTypedDates(dates);
    if (this.section.dates !== before) this.areDatesShown = true;
  }

  protected override takeFields(todo: TodoItem): void {
    super.takeFields(todo);
    this.priority = todo.priority;
    this.star = todo.star;
    this.chosenListId = todo.listId;
    this.chosenTagIds = todo.tagIds;
    this.trackingLink = todo.trackingLink;
    this.subTasks.replaceAll(todo.checklist);
    this.areSubTasksShown ||= !this.subTasks.isEmpty;
  }

  protected override showOpened(): void {
    this.unknownTagIds = this.isNew ? [] : this.opened.tagIds.filter(tagId => !this.tags.findTag(tagId));
    super.showOpened();
  }

  protected override edited(title: string): TodoItem {
    const { location, description, listId, tagIds, priority, star } = this;
    const checklist = this.subTasks.itemsAt(this.clock.now);
    const fields = { title, location, description, listId, tagIds, priority, star, checklist };
    const dates = this.section.fields;
    // Only a repeating todo keeps records.
    // One day of a series that was changed alone is still recorded.
    const trackingLink = dates.recurrence || this.trackingLink?.day ? this.trackingLink : null;
    return this.opened.copyWith({ ...fields, ...dates, trackingLink });
  }

  protected override rowOf(todo: TodoItem): JsonObject {
    return { ...todo.toJson() };
  }

  protected override readRow(row: JsonObject): TodoItem {
    return TodoItem.fromJson(row);
  }

  protected override find(id: string): TodoItem | null {
    return openedItem(id, other => this.todos.getTodo(other));
  }

  protected override merge(versions: Apart<TodoItem>): TodoItem {
    const { mine, theirs, previous } = versions;
    return super.merge(versions).copyWith({
      ...mergeRelations(theirs, mine, previous),
      checklist: mergeChecklists(theirs, mine, previous),
    });
  }

  protected override get choices() {
    return rememberedChoice(this.changes);
  }

  protected override newItem(): TodoItem {
    return newTodo(this.services, {});
  }

  protected override storeItem(todo: TodoItem): Promise<SaveOutcome> {
    return this.isStored
      ? saveEditedTodo(this.services, this.opened, todo)
      : saveNewTodo(this.services, todo);
  }
}

function newTodo(
  services: Services,
  choices: Pick<TodoFormInput, 'listId' | 'tagIds' | 'priority'>,
): TodoItem {
  const settings = services.get(appSettingsKey);
  const tagIds = [...defaultTodoFormTagIds(settings), ...(choices.tagIds ?? [])];
  return new TodoItem({
    listId: choices.listId ?? defaultTodoListId(settings),
    tagIds: [...new Set(tagIds)],
    priority: choices.priority ?? defaultTodoPriority(settings),
  });
}
