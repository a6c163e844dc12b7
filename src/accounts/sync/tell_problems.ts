/*
 * Turns refused or blocked changes into a problem marked on their account, and marked problems
 * into toasts. Changes of the queue or the accounts lead to new marks, and the marks' own listener
 * decides what to show. That listener must be in place before the first `noteRefusals`, or
 * refusals left from an earlier session could be marked without a toast.
 */
import type { CalendarAccountType } from '../../app_state/enumerations.ts';
import type { Services } from '../../app_state/services.ts';
import { shortened } from '../../base/text/shortened.ts';
import type { SyncQueueEntry } from '../../cloud/queue/sync_queue_entry.ts';
import { syncQueueManagerKey } from '../../cloud/queue/sync_queue_manager.ts';
import { WaitingChanges } from '../../cloud/unsent/waiting_changes.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { syncMarksKey } from '../../events/calendars/sync_marks.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { accountSyncKey } from './account_sync.ts';
import { plainReason } from './plain_reason.ts';

/** Tells the user what servers refuse: whoever trusts that a change has arrived would lose it. */
export function tellProblems(services: Services): void {
  const queue = services.get(syncQueueManagerKey);
  const marks = services.get(syncMarksKey);
  const sync = services.get(accountSyncKey);
  const changes = new WaitingChanges(queue);
  // The problem last seen for each account, by its id. It keeps one problem from being shown at
  // every revision; null is stored once it is gone, so the same text is shown again if it returns.
  const told = new Map<string, string | null>();
  const accounts = services.get(calendarAccountManagerKey);
  const outsideAccounts = () => accounts.accounts.filter(({ type }) => sync.hasClient(type));

  const noteRefusals = () => {
    for (const { id, type, calendars } of outsideAccounts()) {
      const { refusals, waiting } = queue;
      const locked = calendars.find(
        category => !category.isWritable && waiting.some(({ categoryId }) => categoryId === category.id),
      );
      const ids = new Set(calendars.map(category => category.id));
      const refused = refusals.filter(({ categoryId }) => ids.has(categoryId));
      const text = locked && `日历「${locked.name}」已变为只读，你的修改没有上传`;
      // A read-only calendar with waiting changes comes before any refusal. With neither, the
      // result is null, which clears the earlier mark.
      const problem = text || refusalText(changes, refused, type);
      marks.setAccountProblem(id, 'send', problem ? { text: problem } : null);
    }
  };
  queue.revision.listen(noteRefusals);
  // A calendar may have become read-only, or writable again.
  accounts.revision.listen(noteRefusals);
  marks.revision.listen(() => {
    for (const account of outsideAccounts()) {
      const { id, displayName } = account;
      const { text = null, mayPass = false } = marks.accountProblem(account) ?? {};
      // A problem that may pass counts as none, so it raises no toast.
      const problem = mayPass ? null : text;
      if (problem === (told.get(id) ?? null)) continue;
      told.set(id, problem);
      if (problem) services.get(toastCenterKey).showErrorToast(`「${displayName}」未能同步：${problem}`);
    }
  });
  // Some changes may have been refused before the app was closed.
  noteRefusals();
}

/** Which change was refused, and why. */
function refusalText(
  changes: WaitingChanges,
  refused: readonly SyncQueueEntry[],
  type: CalendarAccountType,
): string | null {
  const [first] = refused;
  if (!first) return null;
  const reason = plainReason(first, type);
  // All changes wait for the same.
  if (first.errorCode === 401) return reason;
  // Only the first change is named, but the number includes it: three refusals beginning with
  // “Lunch” give 「Lunch」等 3 项更改. A blank title gets a placeholder.
  const name = `「${shortened(changes.recordOf(first).title.trim() || '无标题', 20)}」`;
  const what = refused.length > 1 ? `${name}等 ${refused.length} 项更改` : `${name}的更改`;
  return `${what}没有上传，${reason}`;
}
