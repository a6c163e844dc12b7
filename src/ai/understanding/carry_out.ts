import type { JsonObject } from '../../base/text/json_object.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import type { ActionRequest } from '../conversation/action_request.ts';
import type { AiChatSession } from '../conversation/ai_chat_session.ts';
import { showChangedDrafts } from '../items/change_drafts.ts';
import { askWhichOne, proposeChange } from '../items/change_handlers.ts';
import { isOneOfSeveral } from '../items/choose_items.ts';
import { openChange } from '../items/open_proposal.ts';
import { proposeAgain } from '../items/propose_again.ts';
import { showItems } from '../schedule/query_handlers.ts';
import type { ListAnswer } from './lists.ts';
import { agreed, type Step } from './steps.ts';

/** Shows first what would be changed, then what would be deleted, and then what was asked. */
export async function carryOut(
  request: ActionRequest,
  chat: AiChatSession,
  steps: readonly Step[],
  unused: string,
): Promise<void> {
  const removed = [...new Set(steps.flatMap(step => (step.kind === 'delete' ? step.items : [])))];
  // An item that is to be deleted is not changed, too: 降压药停了，以后不用提醒.
  const updates = steps.filter(
    step => step.kind === 'update' && !removed.some(({ id }) => id === step.item.id),
  ) as Extract<Step, { kind: 'update' }>[];
  if (updates.length > 0) {
    const open = openChange(chat);
    const pending = updates.some(({ item }) => open?.newFields[item.id]) ? open : null;
    const fields = new Map<AgendaItem, JsonObject>();
    for (const item of pending?.items ?? []) fields.set(item, pending?.newFields[item.id] ?? {});
    for (const { item, fields: own } of updates) {
      const known = [...fields.keys()].find(({ id }) => id === item.id) ?? item;
      fields.set(known, { ...fields.get(known), ...own });
    }
    // The changed proposal appears below the question, where the user looks now.
    if (pending) chat.removeMessage(pending.messageId);
    const isForAll = updates.some(step => step.isForAll ?? pending?.isForAll ?? false);
    await proposeChange(request, fields, isForAll, unused);
  } else if (unused) request.addCard({ kind: 'text', text: `没用上：${unused}` });
  if (removed.length > 0) {
    const untickedIds =
      isOneOfSeveral(request, removed) && !/和|跟|与|、|也|，|清空/.test(request.question)
        ? removed.map(({ id }) => id)
        : [];
    const endingIds = steps.flatMap(step =>
      step.kind === 'delete' && step.isForAll
        ? step.items.flatMap(({ id }) => (id.includes('__') ? id : []))
        : [],
    );
    request.addCard({ kind: 'deleteConfirm', items: removed, untickedIds, endingIds });
    const relatedIds = removed.map(({ id }) => id);
    request.recordQueryResult(removed.map(({ title }) => title).join('、'), '待删除的事项', { relatedIds });
  }
  const isOnlySaid = steps.every(({ kind }) => kind === 'say');
  const drafts = steps.filter(step => step.kind === 'draft');
  const [draft] = drafts;
  if (draft)
    showChangedDrafts(
      request,
      chat,
      draft.proposal,
      drafts.map(({ changed }) => changed),
    );
  for (const step of steps) {
    if (step.kind === 'say' && step.text === agreed && !isOnlySaid) continue;
    if (step.kind === 'say') request.addAssistantText(step.text);
    else if (step.kind === 'again') proposeAgain(request, step.items);
    else if (step.kind === 'which') askWhichOne(request, step.items);
    else if (step.kind === 'tell') tell(request, step);
    else if (step.kind === 'list') showList(request, step.read());
  }
}

function tell(request: ActionRequest, { text, items, asksForChange }: Extract<Step, { kind: 'tell' }>): void {
  request.memory.recordTouchedItems(items, asksForChange ? 'update' : 'query');
  const relatedIds = items.map(({ id }) => id);
  request.recordQueryResult(text, '日程和待办查询', { relatedIds });
  request.addCard({ kind: 'eventCardList', text, items });
}

/** Shows a list. Whoever has asked for something that is not there is told so, and sees what there is instead. */
function showList(request: ActionRequest, answer: ListAnswer | null): void {
  const { items = [], missing = '' } = answer ?? {};
  if (missing)
    request.addCard({
      kind: 'text',
      text: `没有找到「${missing}」。${items.length > 0 ? '这段时间有：' : ''}`,
    });
  if (!missing || items.length > 0) showItems(request, items);
}
