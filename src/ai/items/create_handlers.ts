import { SkillError } from '../../ai_client/skill_error.ts';
import { textForm } from '../../base/text/stored_values.ts';
import { todosFromAnswer } from '../../events/operations/todos_from_answer.ts';
import type { ActionHandler, ActionRequest } from '../conversation/action_request.ts';
import { contextualInput } from '../conversation/contextual_input.ts';
import { isContextDependent } from '../conversation/is_context_dependent.ts';
import { explainFailure } from '../dates/answer_steps.ts';
import { extractQuotedText } from '../routing/input_tests.ts';
import { calendarCategoriesForAi } from './calendar_categories.ts';
import { eventImportCard, todoImportCard } from './event_list_import.ts';
import { eventFromDraft, todoFromDraft } from './read_drafts.ts';
import { collectStreamedEvents, draftEventsText, draftsFromExtractAnswer } from './schedule_drafts.ts';

/** Proposes the events and todos of a text. Nothing is stored before the user has said so on the cards. */
export const createFromTextHandler: ActionHandler = request => proposeItems(request, request.question);

export async function proposeItems(request: ActionRequest, text: string): Promise<void> {
  const { services, askedAt, context } = request;
  request.showProgress('extractSchedule');
  const body = {
    ...contextualInput(text, context),
    calendarCategories: JSON.stringify(calendarCategoriesForAi(services)),
  };
  const answer = await request.showAnswer('extract-schedule', body, soFar =>
    draftEventsText(collectStreamedEvents(soFar)),
  );
  const drafts = draftsFromExtractAnswer(answer, text, askedAt);
  const events = drafts.events.flatMap(draft => eventFromDraft(draft) ?? []);
  // What has no day cannot stand on the calendar.
  const undated = drafts.events.filter(draft => !eventFromDraft(draft));
  const todos = [...undated, ...drafts.todos].map(todoFromDraft);
  if (events.length > 0) {
    const suggestion = drafts.events.map(draft => textForm(draft.suggestCategoryId)).find(Boolean);
    request.addMarkdownMessage(draftEventsText(drafts.events));
    request.addCard(eventImportCard(services, events, suggestion ?? ''));
  } else request.addAssistantText(todos.length > 0 ? '已识别到待办任务：' : '未识别到有效内容。');
  if (todos.length > 0) request.addCard(todoImportCard(services, todos));
}

export const extractTodos: ActionHandler = async request => {
  const { services, question, context } = request;
  const content = extractQuotedText(question) ?? (isContextDependent(question) ? context.latestAnswer : null);
  if (!content) {
    const text = '请把要提取待办的原文一起发给我，例如“帮我从这段纪要提取待办：这里是正文”。';
    return request.addAssistantText(text);
  }
  request.showProgress('extractTodos');
  const body = { content, contentType: 'text' };
  const todos = todosFromAnswer(await explainFailure('提取待办失败：', request.ask('extract-todos', body)));
  if (!todos) throw new SkillError('refused', '这次待办提取结果格式异常，我已经拦下了。请重试一次。');
  if (todos.length === 0) request.addAssistantText('这段内容里暂时没有识别出明确的待办事项。');
  else request.addCard(todoImportCard(services, todos));
};
