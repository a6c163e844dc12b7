import type { ActionHandler } from '../conversation/action_request.ts';
import { chooseItems } from './choose_items.ts';

/** Nothing is deleted before the user has said so on the card. */
function deletionHandler(progress: string, nothingFound: string): ActionHandler {
  return async request => {
    request.showProgress(progress);
    const items = await chooseItems(request);
    if (items.length === 0) request.addAssistantText(nothingFound);
    else request.addCard({ kind: 'deleteConfirm', items });
  };
}

export const deleteEvent = deletionHandler('deleteEvent', 'AI未找到需要删除的日程。');
export const batchDeleteEvent = deletionHandler('batchDeleteEvent', '没有可删除的日程。');
