/*
 * Reads the streamed answer into a card as it grows, and puts the finished text to the same test,
 * so that an answer without a title or steps ends in a message.
 */
import type { TodoItem } from '../../events/model/todo_item.ts';
import type { ActionHandler } from '../conversation/action_request.ts';
import { breakdownContent } from './breakdown_card.ts';
import { readChecklist } from './checklist_from_answer.ts';

/** Cuts a task into steps, which the user can keep as a todo. */
export const generateChecklist: ActionHandler = async request => {
  request.showProgress('generateChecklist');
  const answer = await request.showAnswer('generate-checklist', {}, soFar => {
    const todo = readChecklist(soFar);
    // The empty text leaves the progress standing until a title and a first step are there.
    return isUsable(todo) ? breakdownContent(todo) : '';
  });
  if (!isUsable(readChecklist(answer))) request.addAssistantText('未识别到有效的分解任务。');
};

function isUsable({ title, checklist }: TodoItem): boolean {
  return title !== '' && checklist.length > 0;
}
