import { TodoItem } from '../../events/model/todo_item.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import type { ActionRequest } from '../conversation/action_request.ts';
import type { AiChatSession } from '../conversation/ai_chat_session.ts';
import { isContextDependent } from '../conversation/is_context_dependent.ts';
import { askReminders, askUpdate } from './change_handlers.ts';
import { reasonOf } from './change_items.ts';
import { namesItem, requestSelectEvents } from './choose_items.ts';
import { type OpenProposal, openProposal } from './open_proposal.ts';
import { draftEventLine } from './schedule_drafts.ts';
import { updateDraft } from './update_item.ts';

const changes = /^(update|pending_update|delete|batch_delete|set_reminder)$/;

/** 改到4点 below a proposal is about that, which is stored nowhere yet. False when the request is about something else. */
export async function changeDrafts(request: ActionRequest, chat: AiChatSession): Promise<boolean> {
  const { question, intent, services } = request;
  const proposal = openProposal(services, chat);
  if (!proposal || !changes.test(intent.action)) return false;
  const { items: open } = proposal;
  const isFollowUp = (intent.contextMinutes ?? 0) >= 1 || isContextDependent(question);
  const refersBack = isFollowUp && !namesItem.test(question);
  const picked = refersBack && open.length === 1 ? open : await requestSelectEvents(request, open);
  const [draft, ...others] = picked;
  if (!draft && !refersBack) return false;

  if (!draft || others.length > 0) {
    request.addAssistantText('请告诉我是上面的哪一条，也可以点开它直接修改。');
  } else if (intent.action.includes('delete')) {
    request.addAssistantText(`「${draft.title}」还没有保存，不确认就不会添加。`);
  } else {
    const changed = await changeDraft(request, draft);
    if (changed && !request.signal.aborted) showChangedDrafts(request, chat, proposal, [changed]);
  }
  return true;
}

/** They move to where the user looks now. */
export function showChangedDrafts(
  request: ActionRequest,
  chat: AiChatSession,
  { list, card, message }: OpenProposal,
  changed: readonly AgendaItem[],
): void {
  for (const item of changed) list.replace(item);
  const { content } = card;
  chat.removeMessage(message.id);
  const latest = [...new Map(changed.map(item => [item.id, item])).values()];
  request.addMarkdownMessage(
    latest.map(item => (item instanceof TodoItem ? `- ${item.title}` : draftEventLine(item))).join('\n'),
  );
  request.addCard(content);
}

/** Null when it cannot be changed so, which the user has read by then. */
async function changeDraft(request: ActionRequest, draft: AgendaItem): Promise<AgendaItem | null> {
  try {
    if (request.intent.action !== 'set_reminder')
      return updateDraft(request.services, draft, await askUpdate(request, draft));
    const reminders = await askReminders(request, draft);
    return draft instanceof TodoItem ? draft.copyWith({ reminders }) : draft.copyWith({ reminders });
  } catch (error) {
    request.addAssistantText(`${reasonOf(error)}。`);
    return null;
  }
}
