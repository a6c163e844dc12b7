import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { AiChatSession } from '../conversation/ai_chat_session.ts';
import { findItemById } from '../conversation/candidate_items.ts';
import type { ChatCard } from '../conversation/chat_card.ts';
import type { MarkdownAnswer } from '../conversation/messages.ts';
import type { Suggestion } from './answer_segments.ts';

interface Place {
  readonly services: Services;
  readonly chat: AiChatSession;
  /** The answer in which it stands, which remembers what was done. */
  readonly card: ChatCard<MarkdownAnswer>;
}

/**
 * Shows what the service has proposed to change, of the clash that it speaks of, and no other item. Nothing is changed or
 * deleted before the user has said so on the card.
 */
export function applySuggestion(
  { services, chat, card }: Place,
  { id, action, text, eventIds }: Suggestion,
): void {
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
  const { now } = services.get(deviceKey).clock;
  card.change({ appliedIds: [...appliedIds, id] });
  card.addMessage(
    action === 'delete'
      ? { kind: 'deleteConfirm', items }
      : {
          kind: 'eventCardList',
          text: `${text}。确认后才会修改。`,
          items,
          change: { action: 'update', question: text, askedAt: now },
        },
  );
}
