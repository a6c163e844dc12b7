import type { TodoItem } from '../../events/model/todo_item.ts';
import type { ActionHandler } from '../conversation/action_request.ts';
import { contextualInput } from '../conversation/contextual_input.ts';
import { isContextDependent } from '../conversation/is_context_dependent.ts';
import { extractQuotedText } from '../routing/input_tests.ts';
import { breakdownContent } from './breakdown_card.ts';
import { readChecklist } from './checklist_from_answer.ts';

/** Cuts a task into steps, which the user can keep as a todo. */
export const generateChecklist: ActionHandler = async request => {
  const { question, context } = request;
  request.showProgress('generateChecklist');
  const isFollowUp = extractQuotedText(question) === null && isContextDependent(question);
  const text = isFollowUp && context.latestAnswer ? `${question}\n\n${context.latestAnswer}` : question;
  const { candidateMaps } = context;
  const items = candidateMaps.length > 0 ? JSON.stringify(candidateMaps) : '';
  const body = {
    ...contextualInput(text, context),
    originalEvent: items,
    originalContext: items,
  };
  const answer = await request.showAnswer('generate-checklist', body, soFar => {
    const todo = readChecklist(soFar);
    return isUsable(todo) ? breakdownContent(todo) : '';
  });
  if (!isUsable(readChecklist(answer))) request.addAssistantText('未识别到有效的分解任务。');
};

function isUsable({ title, checklist }: TodoItem): boolean {
  return title !== '' && checklist.length > 0;
}
