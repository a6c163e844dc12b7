import { mergeStringLists } from '../../base/text/merge_string_lists.ts';
import type { TodoChecklistItem } from '../../events/model/todo_checklist_item.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';

type Checklist = Pick<TodoItem, 'checklist'>;

/** What was added, deleted and ticked here since both were like `opened`, on top of the stored list. */
export function mergeChecklists(
  stored: Checklist,
  edited: Checklist,
  opened: Checklist,
): readonly TodoChecklistItem[] {
  if (textOf(edited) === textOf(opened)) return stored.checklist;
  if (textOf(stored) === textOf(opened)) return edited.checklist;
  const contents = mergeStringLists(contentsOf(opened), contentsOf(edited), contentsOf(stored));
  return contents.flatMap(content => {
    const [own, other, former] = [edited, stored, opened].map(({ checklist }) =>
      checklist.find(entry => entry.content === content),
    );
    const isTicked = own && own.isCompleted !== former?.isCompleted;
    return (isTicked ? own : (other ?? own)) ?? [];
  });
}

/** The cloud has their times in seconds only. */
function textOf({ checklist }: Checklist): string {
  return JSON.stringify(checklist.map(({ content, isCompleted }) => [content, isCompleted]));
}

function contentsOf({ checklist }: Checklist): readonly string[] {
  return checklist.map(({ content }) => content);
}
