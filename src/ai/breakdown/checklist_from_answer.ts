/*
 * Decodes the text as it stands, and if that fails a copy closed after its last brace, so that one
 * function serves both the finished answer and each stage of a growing one.
 */
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { readList, textForm } from '../../base/text/stored_values.ts';
import { TodoChecklistItem } from '../../events/model/todo_checklist_item.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { decodeAnswerObject } from '../items/schedule_drafts.ts';

/** Reads the task and its steps from an answer. While it is still being written, only complete steps count. */
export function readChecklist(answer: string): TodoItem {
  // An answer cut off at [{"content":"提纲"},{"co ends here as [{"content":"提纲"}]}, which drops the
  // half step and closes the list and the object.
  const complete = `${answer.slice(0, answer.lastIndexOf('}') + 1)}]}`;
  return checklistTodoFromAnswer(decodeAnswerObject(answer) ?? decodeAnswerObject(complete) ?? {});
}

function checklistTodoFromAnswer({ title, checklist }: JsonObject): TodoItem {
  const steps = (readList(checklist) ?? [])
    .filter(isJsonObject)
    .map(({ content }) => textForm(content) ?? '');
  // Steps whose content was missing or empty are left out, so a checklist may end up empty.
  return new TodoItem({
    title: textForm(title)?.trim(),
    checklist: steps.filter(content => content !== '').map(content => new TodoChecklistItem({ content })),
  });
}
