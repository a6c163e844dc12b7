import type { TodoItem } from '../../events/model/todo_item.ts';
import { withEdits } from '../../events/operations/edited_fields.ts';
import { mergeChecklists } from './merge_checklists.ts';
import { mergeRelations } from './merge_relations.ts';

/** The todo as it is stored by now, with the changes that lead from `opened` to `edited`. */
export function withTodoEdits(stored: TodoItem, opened: TodoItem, edited: TodoItem): TodoItem {
  return withEdits(stored, opened, edited).copyWith({
    ...mergeRelations(stored, edited, opened),
    checklist: mergeChecklists(stored, edited, opened),
  });
}
