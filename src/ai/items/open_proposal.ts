import type { Services } from '../../app_state/services.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import type { AiChatSession } from '../conversation/ai_chat_session.ts';
import { ChatCard } from '../conversation/chat_card.ts';
import type { AiChatMessage } from '../conversation/messages.ts';
import { EventListImport } from './event_list_import.ts';
import type { ItemDrafts } from './item_cards.ts';

type ProposalMessage = AiChatMessage & { readonly content: ItemDrafts };

export interface OpenProposal {
  readonly message: ProposalMessage;
  readonly card: ChatCard<ItemDrafts>;
  readonly list: EventListImport;
  readonly items: readonly AgendaItem[];
}

/** What was proposed last and is stored nowhere yet. One that is named may stand above other answers. */
export function openProposal(services: Services, chat: AiChatSession, isNamed = false): OpenProposal | null {
  const message = isNamed
    ? chat.messages.findLast(isProposal)
    : chat.messages.findLast(({ content }) => 'importType' in content || 'items' in content);
  if (!message || !isProposal(message)) return null;
  const card = new ChatCard(chat, message);
  const list = new EventListImport(services, card);
  return { message, card, list, items: list.items.filter(({ id }) => list.isOpen(id)) };
}

function isProposal(message: AiChatMessage): message is ProposalMessage {
  return 'importType' in message.content && !message.content.isDone;
}
