import type { Services } from '../../app_state/services.ts';
import { TodoChecklistItem } from '../../events/model/todo_checklist_item.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { saveNewTodo } from '../../todos/actions/save_todo.ts';
import { changeSharedFields } from '../../todos/actions/shared_fields.ts';
import { inboxListId } from '../../todos/store/todo_list.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';

interface Step {
  /** Tells the steps apart, also after one was moved. */
  readonly key: number;
  readonly text: string;
}

/** A card with the steps of a task, for the user to look through. */
export interface TaskBreakdownContent {
  readonly kind: 'todoChecklist';
  /** The todo as it is to be stored, without its new steps. */
  readonly todo: TodoItem;
  /** Whether the todo is new, too. One that is stored already only gets the steps. */
  readonly isNew: boolean;
  readonly steps: readonly Step[];
  readonly isDone?: boolean;
}

export function breakdownContent(todo: TodoItem, isNew = true): TaskBreakdownContent {
  return {
    kind: 'todoChecklist',
    todo: isNew ? todo.copyWith({ listId: todo.listId || inboxListId, checklist: [] }) : todo,
    isNew,
    steps: todo.checklist.map(({ content }, key) => ({ key, text: content })),
  };
}

/** What a card stands in: the conversation, or a sheet of its own. */
export interface BreakdownPlace {
  readonly content: TaskBreakdownContent;
  readonly isWorking: boolean;
  change(changes: Partial<TaskBreakdownContent>): void;
  /** Does one thing at a time, however often a button is pressed. */
  run(work: () => Promise<void>): Promise<void>;
}

export class TaskBreakdownStepList {
  constructor(
    private readonly services: Services,
    private readonly card: BreakdownPlace,
  ) {}

  setText(key: number, text: string): void {
    this.changeSteps(steps => steps.map(step => (step.key === key ? { key, text } : step)));
  }

  add(): void {
    this.changeSteps(steps => [
      ...steps,
      { key: Math.max(-1, ...steps.map(({ key }) => key)) + 1, text: '' },
    ]);
  }

  remove(key: number): void {
    this.changeSteps(steps => steps.filter(step => step.key !== key));
  }

  /** Moves a step from one place to another, both counted from 0. */
  move(from: number, to: number): void {
    this.changeSteps(steps => {
      const moved = steps.slice(from, from + 1);
      return steps.toSpliced(from, 1).toSpliced(to, 0, ...moved);
    });
  }

  chooseList(listId: string): void {
    this.card.change({ todo: this.card.content.todo.copyWith({ listId }) });
  }

  /** Gives the stored todo; null when it could not be stored, which the user has been told. */
  async store(): Promise<TodoItem | null> {
    let stored: TodoItem | null = null;
    await this.card.run(async () => {
      const { isDone, isNew, todo, steps } = this.card.content;
      if (isDone) return;
      const checklist = steps
        .filter(({ text }) => text.trim() !== '')
        .map(({ text }) => new TodoChecklistItem({ content: text.trim() }));
      stored = isNew
        ? await this.storeNew(todo.copyWith({ checklist }))
        : await changeSharedFields(this.services, todo.id, now =>
            // The todo may have got other steps meanwhile.
            now.copyWith({ checklist: [...now.checklist, ...checklist] }),
          );
      if (stored) this.card.change({ isDone: true });
    });
    return stored;
  }

  private async storeNew(todo: TodoItem): Promise<TodoItem | null> {
    const outcome = await storedOrTold(this.services, () => saveNewTodo(this.services, todo));
    return outcome === 'saved' ? todo : null;
  }

  private changeSteps(change: (steps: readonly Step[]) => readonly Step[]): void {
    this.card.change({ steps: change(this.card.content.steps) });
  }
}
