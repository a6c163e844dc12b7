import type { Services } from '../../app_state/services.ts';
import { syncQueueManagerKey } from '../../cloud/queue/sync_queue_manager.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { syncMarksKey } from '../../events/calendars/sync_marks.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { accountSyncKey } from './account_sync.ts';

/** Nothing waits without a word that a server refuses: whoever trusts that it has arrived would lose it. */
export function tellProblems(services: Services): void {
  const queue = services.get(syncQueueManagerKey);
  const marks = services.get(syncMarksKey);
  const sync = services.get(accountSyncKey);
  const told = new Map<string, string | null>();
  const accounts = services.get(calendarAccountManagerKey);
  const outsideAccounts = () => accounts.accounts.filter(({ type }) => sync.hasClient(type));

  const noteRefusals = () => {
    const { refusals, waiting } = queue;
    for (const { id, calendars } of outsideAccounts()) {
      const locked = calendars.find(
        category => !category.isWritable && waiting.some(({ categoryId }) => categoryId === category.id),
      );
      const ids = new Set(calendars.map(category => category.id));
      const refusal = refusals.find(({ categoryId }) => ids.has(categoryId));
      const text = locked && `日历「${locked.name}」已变为只读，你的修改没有写入`;
      marks.setAccountProblem(id, 'send', text ?? refusal?.text ?? null);
    }
  };
  queue.revision.listen(noteRefusals);
  // Another right is news to what waits.
  accounts.revision.listen(noteRefusals);
  marks.revision.listen(() => {
    for (const { id, displayName } of outsideAccounts()) {
      const problem = marks.accountProblem(id);
      if (problem === (told.get(id) ?? null)) continue;
      told.set(id, problem);
      if (problem) services.get(toastCenterKey).showErrorToast(`「${displayName}」未能同步：${problem}`);
    }
  });
  // What was refused before the app was closed.
  noteRefusals();
}
