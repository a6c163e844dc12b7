import type { ActionRequest } from '../conversation/action_request.ts';
import { todoDraftFromInput } from '../routing/input_tests.ts';
import { todoImportCard } from './event_list_import.ts';

/** Offers to keep an unclear input as a todo. False when it does not look like one. */
export function offerTodoForUnclearInput(request: ActionRequest): boolean {
  const todo = todoDraftFromInput(request.question);
  if (!todo) return false;
  request.addAssistantText('我没识别出明确意图，但这像一条待办。要不要先记成待办？');
  request.addCard(todoImportCard(request.services, [todo]));
  return true;
}
