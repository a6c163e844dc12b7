/*
 * Turns step texts into checklist items, in the order given.
 */
import { TodoChecklistItem } from '../../events/model/todo_checklist_item.ts';

export function checklistOf(...steps: readonly string[]): readonly TodoChecklistItem[] {
  return steps.map(content => new TodoChecklistItem({ content }));
}
