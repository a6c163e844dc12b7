import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { SyncQueueEntry } from '../../cloud/queue/sync_queue_entry.ts';
import { syncQueueManagerKey } from '../../cloud/queue/sync_queue_manager.ts';
import { type ChangeStatus, removalQuestion, statusOfChange } from '../../cloud/ui/waiting_change.ts';
import { WaitingChanges } from '../../cloud/unsent/waiting_changes.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { plainReason } from '../sync/plain_reason.ts';

/** What was changed in the calendars of an account, and its server does not have. */
export function unsentChangesOf(services: Services, accountId: string): readonly SyncQueueEntry[] {
  const account = services.get(calendarAccountManagerKey).findAccount(accountId);
  const ids = new Set(account?.calendars.map(({ id }) => id));
  return services.get(syncQueueManagerKey).waiting.filter(({ categoryId }) => ids.has(categoryId));
}

interface UnsentChangesProps {
  readonly services: Services;
  readonly accountId: string;
}

export class UnsentChangesState extends ViewState<UnsentChangesProps> {
  private readonly queue = this.props.services.get(syncQueueManagerKey);
  readonly changes = new WaitingChanges(this.queue);
  entries = unsentChangesOf(this.props.services, this.props.accountId);

  override start(): void {
    this.listen(this.queue.revision, () => {
      const { services, accountId } = this.props;
      this.update(() => (this.entries = unsentChangesOf(services, accountId)));
    });
  }

  statusOf(entry: SyncQueueEntry): ChangeStatus {
    const { services, accountId } = this.props;
    const { instant } = services.get(deviceKey).clock;
    const type = services.get(calendarAccountManagerKey).findAccount(accountId)?.type;
    const isFailed = type !== undefined && entry.errorMessage !== null;
    const told = isFailed ? entry.copyWith({ errorMessage: plainReason(entry, type) }) : entry;
    return statusOfChange(told, this.queue.isSending(entry), instant);
  }

  retry(entry: SyncQueueEntry): void {
    this.queue.retryFailedTasks(entry);
  }

  async remove(entry: SyncQueueEntry): Promise<void> {
    const { services } = this.props;
    const question = removalQuestion(this.changes, entry);
    if (!(await services.get(presenterKey).showConfirmDialog(question))) return;
    await storedOrTold(services, () => this.changes.giveUpOutside(entry), '移除未完成，请重试');
  }
}
