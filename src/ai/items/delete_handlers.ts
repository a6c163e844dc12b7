import type { ActionHandler } from '../conversation/action_request.ts';
import { chooseItems, isOneOfSeveral, scopeAsked } from './choose_items.ts';

/** Shows what would be deleted on a card, and waits for the user's word. */
function deletionHandler(progress: string, nothingFound: string): ActionHandler {
  return async request => {
    request.showProgress(progress);
    const items = await chooseItems(request);
    const isUnclear = items.length === 0 && request.memory.hasModel === false;
    if (isUnclear) return request.addAssistantText('没有找到要删除的内容，请说明它的名称或日期。');
    if (items.length === 0) return request.addAssistantText(nothingFound);
    // Where one item was meant and several fit, the user ticks the right one.
    const untickedIds = isOneOfSeveral(request, items) ? items.map(({ id }) => id) : [];
    const endingIds = items.filter(item => scopeAsked(request, item) === 'future').map(({ id }) => id);
    request.addCard({ kind: 'deleteConfirm', items, untickedIds, endingIds });
  };
}

export const deleteEvent = deletionHandler('deleteEvent', 'AI未找到需要删除的日程。');
export const batchDeleteEvent = deletionHandler('batchDeleteEvent', '没有可删除的日程。');
