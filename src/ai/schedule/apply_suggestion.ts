import type { Services } from '../../app_state/services.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { AiChatSession } from '../conversation/ai_chat_session.ts';
import { findItemById } from '../conversation/candidate_items.ts';
import type { ChatCard } from '../conversation/chat_card.ts';
import type { MarkdownAnswer } from '../conversation/messages.ts';
import { updateItems } from '../items/change_handlers.ts';
import { newRequest } from '../routing/submit.ts';
import type { Suggestion } from './answer_segments.ts';

interface Place {
  readonly services: Services;
  readonly chat: AiChatSession;
  /** The answer in which it stands, which remembers what was done. */
  readonly card: ChatCard<MarkdownAnswer>;
}

/** Makes a change that the service has proposed. Nothing is deleted before the user has said so on a card. */
export async function applySuggestion(
  { services, chat, card }: Place,
  { id, action, text, eventIds }: Suggestion,
): Promise<void> {
  if (card.content.appliedIds?.includes(id)) return;
  const items = eventIds.flatMap(eventId => findItemById(services, eventId) ?? []);
  if (items.length === 0) {
    card.addMessage({ kind: 'text', text: '未找到需要更新的日程。' });
    return;
  }
  const markApplied = () => card.change({ appliedIds: [...(card.content.appliedIds ?? []), id] });
  if (action === 'delete') {
    card.addMessage({ kind: 'deleteConfirm', items });
    markApplied();
    return;
  }
  if (chat.busy) {
    services.get(toastCenterKey).showToast('请等当前的回答结束后再试');
    return;
  }
  const intent = { action: 'update', fields: {} };
  await card.run(() =>
    chat.perform(async rows => {
      const request = newRequest({ services, chat, input: text }, intent, text, rows);
      if (await updateItems(request, items)) markApplied();
    }),
  );
}
