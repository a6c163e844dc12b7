import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { TodoChecklistItem } from '../../events/model/todo_checklist_item.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { playCompletionSound } from '../../reminders/sounds/completion_sound.ts';
import { changeSharedFields } from './shared_fields.ts';

// These functions get the todo as it is shown, and change it as it is stored by then. All days of a series share one
// checklist.

export async function toggleChecklistEntry(services: Services, todo: TodoItem, place: number): Promise<void> {
  const isCompleted = !todo.checklist[place]?.isCompleted;
  const completedAt = isCompleted ? services.get(deviceKey).clock.now : null;
  if (isCompleted) playCompletionSound(services);
  await changeEntry(services, todo, place, entry => entry.copyWith({ isCompleted, completedAt }));
}

/** Renames a sub-task. One that another device has deleted or renamed meanwhile is added with this text. */
export async function renameChecklistEntry(
  services: Services,
  { id, checklist }: Pick<TodoItem, 'id' | 'checklist'>,
  place: number,
  content: string,
): Promise<void> {
  const shown = checklist[place];
  if (!shown) return;
  await changeSharedFields(services, id, todo => {
    const at = placeNow(todo.checklist, shown, place);
    const renamed = (todo.checklist[at] ?? shown).copyWith({ content });
    return todo.copyWith({
      checklist: todo.checklist.toSpliced(at < 0 ? place : at, at < 0 ? 0 : 1, renamed),
    });
  });
}

export async function moveChecklistEntry(
  services: Services,
  { id, checklist }: TodoItem,
  from: number,
  to: number,
): Promise<void> {
  const moved = checklist[from];
  if (!moved) return;
  await changeSharedFields(services, id, todo => {
    const at = placeNow(todo.checklist, moved, from);
    const entry = todo.checklist[at];
    return entry
      ? todo.copyWith({ checklist: todo.checklist.toSpliced(at, 1).toSpliced(to, 0, entry) })
      : todo;
  });
}

async function changeEntry(
  services: Services,
  { id, checklist }: TodoItem,
  place: number,
  change: (entry: TodoChecklistItem) => TodoChecklistItem,
): Promise<void> {
  const shown = checklist[place];
  if (!shown) return;
  await changeSharedFields(services, id, todo => {
    const at = placeNow(todo.checklist, shown, place);
    const entry = todo.checklist[at];
    return entry ? todo.copyWith({ checklist: todo.checklist.with(at, change(entry)) }) : todo;
  });
}

/** The place of a sub-task now, or -1. Another device may have changed the list since it was drawn. */
export function placeNow(
  checklist: readonly TodoChecklistItem[],
  shown: TodoChecklistItem,
  place: number,
): number {
  const isSame = (entry: TodoChecklistItem | undefined) => entry?.content === shown.content;
  return isSame(checklist[place]) ? place : checklist.findIndex(isSame);
}
