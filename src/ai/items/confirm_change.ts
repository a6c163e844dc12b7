import type { Services } from '../../app_state/services.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { AiChatSession } from '../conversation/ai_chat_session.ts';
import { findItemById } from '../conversation/candidate_items.ts';
import type { ChatCard } from '../conversation/chat_card.ts';
import type { ContentOf } from '../conversation/messages.ts';
import { newRequest } from '../routing/submit.ts';
import { updateItems } from './change_handlers.ts';

/** Stores exactly the change that the card shows. */
export async function confirmChange(
  services: Services,
  chat: AiChatSession,
  card: ChatCard<ContentOf<'eventCardList'>>,
): Promise<void> {
  const { items, change, isDone } = card.content;
  if (!change || isDone) return;
  if (chat.busy) {
    services.get(toastCenterKey).showToast('请等当前的回答结束后再试');
    return;
  }
  const { action, question, askedAt, newFields, isForAll } = change;
  await card.run(() =>
    chat.perform(async rows => {
      // 重试 may repeat a failed try after another one has succeeded.
      if (card.content.isDone) return;
      const request = newRequest({ services, chat, input: question }, { action, fields: {} }, question, rows);
      const current = items.map(item => asStoredNow(services, item));
      const changed = await updateItems(request, current, async ({ id }) => newFields[id] ?? {}, isForAll);
      // Items that have failed stay on the card; changed ones are never changed again.
      const left = items.filter(({ id }) => !changed.some(item => item.id === id));
      card.change(left.length === 0 ? { isDone: true } : { items: left });
    }, askedAt),
  );
}

/** The item as it is stored now: it may have changed since. One day of a series stays one day. */
function asStoredNow(services: Services, item: AgendaItem): AgendaItem {
  const stored = findItemById(services, item.id) ?? item;
  return item.recurrence ? stored : stored.copyWith({ recurrence: null });
}
