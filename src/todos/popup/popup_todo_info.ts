import type { Services } from '../../app_state/services.ts';
import type { TodoChecklistItem } from '../../events/model/todo_checklist_item.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import {
  moveChecklistEntry,
  placeNow,
  renameChecklistEntry,
  toggleChecklistEntry,
} from '../actions/checklist.ts';
import { todoManagerKey } from '../changes/todo_manager.ts';
import { listIdOf } from '../store/group_todos.ts';
import { todoAccountStoreKey } from '../store/todo_account_store.ts';
import type { TodoTag } from '../store/todo_tag.ts';
import { todoTagManagerKey } from '../store/todo_tag_manager.ts';

export interface PopupTodoInfoProps {
  /** The todo as it is stored, also for one of its days. */
  readonly todo: TodoItem;
  /** Whether the day that is shown is done: then nothing can be changed. */
  readonly isCompleted: boolean;
}

interface PopupTodoInfoInput extends PopupTodoInfoProps {
  readonly services: Services;
}

/** What a todo has beside the details of all items, and its checklist to work with. */
export class PopupTodoInfoState extends ViewState<PopupTodoInfoInput> {
  private edited: { readonly entry: TodoChecklistItem; readonly place: number } | null = null;

  override start(): void {
    const { services } = this.props;
    this.listen(services.get(todoManagerKey).revision, () => this.update());
    this.listen(services.get(todoAccountStoreKey).revision, () => this.update());
    this.listen(services.get(todoTagManagerKey).revision, () => this.update());
  }

  get todo(): TodoItem {
    const { services, todo } = this.props;
    return services.get(todoManagerKey).getTodo(todo.id) ?? todo;
  }

  get listName(): string {
    return this.props.services.get(todoAccountStoreKey).findTodoList(listIdOf(this.todo))?.name ?? '';
  }

  get tags(): readonly TodoTag[] {
    const tags = this.props.services.get(todoTagManagerKey);
    return this.todo.tagIds.flatMap(id => tags.findTag(id) ?? []);
  }

  /**
   * The sub-tasks, with the one whose text is being edited, also when another device has deleted or renamed it
   * meanwhile.
   */
  get checklist(): readonly TodoChecklistItem[] {
    const { edited, todo } = this;
    if (this.props.isCompleted) return todo.checklistFor();
    const isGone = edited && placeNow(todo.checklist, edited.entry, edited.place) < 0;
    return isGone ? todo.checklist.toSpliced(edited.place, 0, edited.entry) : todo.checklist;
  }

  /** Whether the todo can still be cut into steps. One that has steps has been thought through. */
  get canBreakDown(): boolean {
    return !this.props.isCompleted && this.checklist.length === 0;
  }

  /** The place of the sub-task that is being edited, or -1. */
  get editedPlace(): number {
    const { edited } = this;
    return edited && !this.props.isCompleted ? placeNow(this.checklist, edited.entry, edited.place) : -1;
  }

  edit(place: number): void {
    const entry = this.todo.checklist[place];
    if (!entry || this.props.isCompleted) return;
    this.update(() => {
      this.edited = { entry, place };
    });
  }

  /** Ends the editing of a sub-task. An emptied one keeps its text. */
  async endEdit(text = ''): Promise<void> {
    const { checklist, editedPlace: place } = this;
    const content = text.trim();
    const before = checklist[place]?.content;
    this.update(() => {
      this.edited = null;
    });
    if (before === undefined || content === '' || content === before) return;
    await renameChecklistEntry(this.props.services, { id: this.todo.id, checklist }, place, content);
    this.update();
  }

  async toggle(place: number): Promise<void> {
    if (this.props.isCompleted) return;
    await toggleChecklistEntry(this.props.services, this.todo, place);
    this.update();
  }

  async move(from: number, to: number): Promise<void> {
    await moveChecklistEntry(this.props.services, this.todo, from, to);
    this.update();
  }
}
