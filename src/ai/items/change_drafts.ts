import { TodoItem } from '../../events/model/todo_item.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import type { ActionRequest } from '../conversation/action_request.ts';
import type { AiChatSession } from '../conversation/ai_chat_session.ts';
import { ChatCard } from '../conversation/chat_card.ts';
import { isContextDependent } from '../conversation/is_context_dependent.ts';
import type { AiChatMessage } from '../conversation/messages.ts';
import { askReminders, askUpdate } from './change_handlers.ts';
import { reasonOf } from './change_items.ts';
import { namesItem, requestSelectEvents } from './choose_items.ts';
import { EventListImport } from './event_list_import.ts';
import type { ItemDrafts } from './item_cards.ts';
import { draftEventLine } from './schedule_drafts.ts';
import { updateDraft } from './update_item.ts';

const changes = /^(update|pending_update|delete|batch_delete|set_reminder)$/;

/** 改到4点 below a proposal is about that, which is stored nowhere yet. False when the request is about something else. */
export async function changeDrafts(request: ActionRequest, chat: AiChatSession): Promise<boolean> {
  const { question, intent, services } = request;
  const shown = chat.messages.findLast(({ content }) => 'importType' in content || 'items' in content);
  if (!shown || !isProposal(shown) || !changes.test(intent.action)) return false;
  const card = new ChatCard(chat, shown);
  const list = new EventListImport(services, card);
  const open = list.items.filter(({ id }) => list.isOpen(id));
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
    if (!changed || request.signal.aborted) return true;
    list.replace(changed);
    const { content } = card;
    // It moves to where the user looks now.
    chat.removeMessage(shown.id);
    request.addMarkdownMessage(changed instanceof TodoItem ? `- ${changed.title}` : draftEventLine(changed));
    request.addCard(content);
  }
  return true;
}

function isProposal(message: AiChatMessage): message is AiChatMessage & { readonly content: ItemDrafts } {
  return 'importType' in message.content && !message.content.isDone;
}

/** Null when it cannot be changed so, which the user has read by then. */
async function changeDraft(request: ActionRequest, draft: AgendaItem): Promise<AgendaItem | null> {
  try {
    if (request.intent.action !== 'set_reminder') return updateDraft(draft, await askUpdate(request, draft));
    const reminders = await askReminders(request, draft);
    return draft instanceof TodoItem ? draft.copyWith({ reminders }) : draft.copyWith({ reminders });
  } catch (error) {
    request.addAssistantText(`${reasonOf(error)}。`);
    return null;
  }
}
