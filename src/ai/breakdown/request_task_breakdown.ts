import { AiServiceClient } from '../../ai_client/ai_service_client.ts';
import { SkillError } from '../../ai_client/skill_error.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { CanceledException } from '../../base/async/canceled_exception.ts';
import type { TodoChecklistItem } from '../../events/model/todo_checklist_item.ts';
import { describeTodayForAi } from '../conversation/contextual_input.ts';
import { readChecklist } from './checklist_from_answer.ts';

/** Only the title leaves the app. */
export async function requestTaskBreakdown(
  services: Services,
  title: string,
  signal = new AbortController().signal,
): Promise<readonly TodoChecklistItem[]> {
  const localTime = describeTodayForAi(services.get(deviceKey).clock.now);
  const body = { localTime, inputText: title, originalEvent: '', originalContext: '' };
  try {
    const answer = await AiServiceClient.of(services).request('generate-checklist', body, signal);
    return readChecklist(answer).checklist;
  } catch (error) {
    if (error instanceof SkillError || error instanceof CanceledException) return [];
    throw error;
  }
}
