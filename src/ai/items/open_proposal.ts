import type { Services } from '../../app_state/services.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import type { AiChatSession } from '../conversation/ai_chat_session.ts';
import { ChatCard } from '../conversation/chat_card.ts';
import type { AiChatMessage, MessageContent } from '../conversation/messages.ts';
import { EventListImport } from './event_list_import.ts';
import type { ItemDrafts } from './item_cards.ts';

type Shown = Pick<AiChatSession, 'messages'>;
type ProposalMessage = AiChatMessage & { readonly content: ItemDrafts };

export interface OpenProposal {
  readonly message: ProposalMessage;
  readonly card: ChatCard<ItemDrafts>;
  readonly list: EventListImport;
  readonly items: readonly AgendaItem[];
}

/** The newest proposal that is stored nowhere yet. With `isNamed` it may stand above other lists. */
export function openProposal(services: Services, chat: AiChatSession, isNamed = false): OpenProposal | null {
  const message = isNamed ? chat.messages.findLast(isProposal) : lastList(chat);
  return message && isProposal(message) ? proposalIn(services, chat, message) : null;
}

/**
 * The proposals of the last answer, which has events and todos on cards of their own, and items of older ones that the
 * question names.
 */
export function openProposals(
  services: Services,
  chat: AiChatSession,
  isNamed: (item: AgendaItem) => boolean,
): readonly OpenProposal[] {
  const { messages } = chat;
  const last = lastList(chat);
  const from = messages.slice(0, last && messages.indexOf(last)).findLastIndex(({ isUser }) => isUser);
  return messages.flatMap((message, at) => {
    if (!isProposal(message)) return [];
    const proposal = proposalIn(services, chat, message);
    const isLatest = at > from && last !== undefined && isProposal(last);
    const items = isLatest ? proposal.items : proposal.items.filter(isNamed);
    return items.length > 0 ? { ...proposal, items } : [];
  });
}

function proposalIn(services: Services, chat: AiChatSession, message: ProposalMessage): OpenProposal {
  const card = new ChatCard(chat, message);
  const list = new EventListImport(services, card);
  return { message, card, list, items: list.items.filter(({ id }) => list.isOpen(id)) };
}

function lastList({ messages }: Shown): AiChatMessage | undefined {
  return messages.findLast(({ content }) => 'importType' in content || 'items' in content);
}

/** Whether the answer before this question waits for a press. */
export function waitsForWord({ messages }: Shown): boolean {
  const before = messages.slice(
    0,
    messages.findLastIndex(({ isUser }) => isUser),
  );
  const answer = before.slice(before.findLastIndex(({ isUser }) => isUser) + 1);
  const { content } = lastList({ messages: answer }) ?? {};
  return content !== undefined && waitsForPress(content);
}

/** Whether a card holds something that is not stored yet and waits for a press. */
export function waitsForPress(content: MessageContent): boolean {
  const isCard = ['importType', 'items', 'records', 'preview', 'steps'].some(name => name in content);
  const isAsking = content.kind !== 'eventCardList' || content.change !== undefined;
  return isCard && isAsking && !('isDone' in content && content.isDone);
}

export interface OpenChange {
  readonly messageId: number;
  readonly items: readonly AgendaItem[];
  readonly newFields: Readonly<Record<string, JsonObject>>;
  readonly isForAll?: boolean;
}

/** The change that was proposed last and still waits for the user's word. */
export function openChange(chat: Shown): OpenChange | null {
  const message = lastList(chat);
  if (message?.content.kind !== 'eventCardList' || message.content.isDone) return null;
  const { items, change } = message.content;
  return change ? { messageId: message.id, items, ...change } : null;
}

function isProposal(message: AiChatMessage): message is ProposalMessage {
  return 'importType' in message.content && !message.content.isDone;
}
