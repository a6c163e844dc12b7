/*
 * Sends a title to the same skill as the handler in the conversation, but gathers the whole stream
 * before reading it, because callers get the finished steps and no card.
 */
import { AiServiceClient } from '../../ai_client/ai_service_client.ts';
import { describeTodayForAi } from '../../ai_client/describe_today.ts';
import { SkillError } from '../../ai_client/skill_error.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { CanceledException } from '../../base/async/canceled_exception.ts';
import type { TodoChecklistItem } from '../../events/model/todo_checklist_item.ts';
import { readChecklist } from './checklist_from_answer.ts';

/** Asks for the steps of a task. Only its title leaves the app. */
export async function requestTaskBreakdown(
  services: Services,
  title: string,
  signal = new AbortController().signal,
): Promise<readonly TodoChecklistItem[]> {
  const localTime = describeTodayForAi(services.get(deviceKey).clock.now);
  // The task's text goes into inputText alone; both fields about an original stay empty.
  const body = { localTime, inputText: title, originalEvent: '', originalContext: '' };
  try {
    let answer = '';
    const pieces = AiServiceClient.of(services).stream('generate-checklist', body, signal);
    for await (const piece of pieces) answer += piece;
    return readChecklist(answer).checklist;
  } catch (error) {
    // A refused or canceled request looks to the caller like an answer without steps. Other errors
    // are passed on.
    if (error instanceof SkillError || error instanceof CanceledException) return [];
    throw error;
  }
}
