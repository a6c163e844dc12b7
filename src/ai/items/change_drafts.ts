import type { Services } from '../../app_state/services.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import type { ActionRequest } from '../conversation/action_request.ts';
import type { AiChatSession } from '../conversation/ai_chat_session.ts';
import { isContextDependent } from '../conversation/is_context_dependent.ts';
import { askReminders, askUpdate, proposeChange, withNewFields } from './change_handlers.ts';
import { reasonOf } from './change_items.ts';
import { namesItem, requestSelectEvents } from './choose_items.ts';
import { draftMeant } from './create_handlers.ts';
import { type OpenChange, type OpenProposal, openChange, openProposals } from './open_proposal.ts';
import { draftEventLine } from './schedule_drafts.ts';
import { updateDraft } from './update_item.ts';

const changes = /^(update|pending_update|delete|batch_delete|set_reminder)$/;

/**
 * Changes a proposal, which is stored nowhere yet: 改到4点 below one is about that. False when the request is about
 * something else.
 */
export async function changeDrafts(request: ActionRequest, chat: AiChatSession): Promise<boolean> {
  const { question, intent, services } = request;
  if (!changes.test(intent.action)) return false;
  const waiting = openChange(chat);
  const names = ({ title }: AgendaItem) => title.length > 1 && question.includes(title);
  const proposals = openProposals(services, chat, names);
  const open = [...(waiting?.items ?? []), ...proposals.flatMap(({ items }) => items)];
  if (open.length === 0) return false;
  const named = open.filter(names);
  const isOfOthers = named.length === 0 && [...storedItems(services)].some(names);
  const isFollowUp = (intent.contextMinutes ?? 0) >= 1 || isContextDependent(question);
  const refersBack = isFollowUp && !namesItem.test(question);
  if (isOfOthers) return false;
  const only = named.length === 1 ? named : refersBack && open.length === 1 ? open : null;
  const picked = only ?? (await requestSelectEvents(request, open));
  const [draft, ...others] = picked;
  if (!draft && !refersBack) return false;
  if (waiting && draft && waiting.items.includes(draft)) return changeWaiting(request, chat, waiting, picked);

  const proposal = proposals.find(({ items }) => items.some(({ id }) => id === draft?.id));
  if (!draft || !proposal || others.length > 0) {
    request.addAssistantText('请告诉我是上面的哪一条，也可以点开它直接修改。');
  } else if (intent.action.includes('delete')) {
    request.addAssistantText(`「${draft.title}」还没有保存，不确认就不会添加。`);
  } else {
    const changed = await changeDraft(request, draft);
    if (changed && !request.signal.aborted) showChangedDrafts(request, chat, proposal, [changed]);
  }
  return true;
}

function* storedItems(services: Services): Generator<AgendaItem> {
  yield* services.get(eventManagerKey).events;
  yield* services.get(todoManagerKey).todos;
}

/** Changes a proposed change: 再晚半小时 counts from the time to which the item is to be moved. */
async function changeWaiting(
  request: ActionRequest,
  chat: AiChatSession,
  { items, newFields, isForAll, messageId }: OpenChange,
  picked: readonly AgendaItem[],
): Promise<boolean> {
  const { intent, services } = request;
  if (intent.action.includes('delete')) return false;
  const fields = new Map(items.map(item => [item, newFields[item.id] ?? {}]));
  for (const item of picked) {
    const own = fields.get(item) ?? {};
    // The new date of a birthday is no field of an item: such a change is read from what is stored.
    const asItWouldBe = 'specialDate' in own ? item : withNewFields(services, item, own);
    const ask = intent.action === 'set_reminder' ? askReminders : askUpdate;
    fields.set(item, { ...own, ...(await ask(request, asItWouldBe)) });
  }
  if (request.signal.aborted) return true;
  // The changed proposal appears below the question, where the user looks now.
  chat.removeMessage(messageId);
  await proposeChange(request, fields, isForAll);
  return true;
}

/** Takes over changed proposals, and shows their card below the question, where the user looks now. */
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

/** Changes one proposed item. Null when that cannot be done, which the user has been told. */
async function changeDraft(request: ActionRequest, draft: AgendaItem): Promise<AgendaItem | null> {
  try {
    const ask = request.intent.action === 'set_reminder' ? askReminders : askUpdate;
    const meant = draftMeant(request, draft);
    return updateDraft(request.services, meant, await ask(request, meant));
  } catch (error) {
    request.addAssistantText(`${reasonOf(error)}。`);
    return null;
  }
}
