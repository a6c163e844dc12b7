import type { Services } from '../../app_state/services.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { AiChatSession } from '../conversation/ai_chat_session.ts';
import { findItemById } from '../conversation/candidate_items.ts';
import type { ChatCard } from '../conversation/chat_card.ts';
import type { MarkdownAnswer } from '../conversation/messages.ts';
import { proposeChange, proposeUpdate } from '../items/change_handlers.ts';
import { newRequest } from '../routing/submit.ts';
import type { Suggestion } from './suggestion.ts';

interface Place {
  readonly services: Services;
  readonly chat: AiChatSession;
  /** The answer that holds the suggestion. It remembers which ones were used. */
  readonly card: ChatCard<MarkdownAnswer>;
}

/**
 * Proposes what a suggestion would change or delete. Only items of the clashes that the answer speaks of can be meant.
 * Nothing is stored before the user has confirmed the card.
 */
export async function applySuggestion(
  { services, chat, card }: Place,
  { id, action, text, eventIds, fields }: Suggestion,
): Promise<void> {
  const { appliedIds = [], itemIds = [] } = card.content;
  if (appliedIds.includes(id)) return;
  const items = eventIds
    .filter(eventId => itemIds.includes(eventId))
    .flatMap(eventId => findItemById(services, eventId) ?? []);
  if (items.length === 0) {
    card.addMessage({ kind: 'text', text: '未找到需要更新的日程。' });
    return;
  }
  if (chat.busy) {
    services.get(toastCenterKey).showToast('请等当前的回答结束后再试');
    return;
  }
  card.change({ appliedIds: [...appliedIds, id] });
  if (action === 'delete') return card.addMessage({ kind: 'deleteConfirm', items });
  await chat.perform(async rows => {
    const request = newRequest({ services, chat, input: text }, { action, fields: {} }, text, rows);
    await (fields
      ? proposeChange(request, new Map(items.map(item => [item, fields])))
      : proposeUpdate(request, items));
  });
}
