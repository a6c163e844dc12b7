/*
 * Holds what the sync panel shows and carries out its presses. Each notification of the overview
 * leads to reload(), which takes over status, sign-in state and waiting entries inside update();
 * the title, the failures and the state of a row are derived from these together with live answers
 * of the overview. hold() and release() decide whether finished rows may leave the list. Retrying
 * and removing go to the overview, and their effect comes back through its notifications.
 */
import { accountEntryKey } from '../../app_state/account_entry.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import { settingsPageKey } from '../../app_state/main_pages.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import type { SyncQueueEntry } from '../queue/sync_queue_entry.ts';
import type { SyncStatusGlobal } from '../unsent/overall_status.ts';
import { syncOverviewKey } from '../unsent/sync_overview.ts';
import { syncNowFromPanel } from './sync_now.ts';
import { type ChangeStatus, removalQuestion, statusOfChange } from './waiting_change.ts';

interface SyncPanelProps {
  readonly services: Services;
  /** Called when the panel gives way to a page. */
  readonly onLeft: () => void;
}

export class SyncPanelState extends ViewState<SyncPanelProps> {
  readonly overview = this.props.services.get(syncOverviewKey);
  readonly changes = this.overview.changes;
  status: SyncStatusGlobal = 'allSynced';
  isExpired = false;
  /**
   * The changes that are listed. While somebody is about to press a row, those that have arrived meanwhile are among
   * them: no row moves away.
   */
  rows: readonly SyncQueueEntry[] = [];
  isSyncing = false;

  /**
   * The entries that still wait, by key. `rows` can hold more than these during a hold, so whether
   * a change is done is decided here.
   */
  private waiting: ReadonlyMap<string, SyncQueueEntry> = new Map();
  private isHeld = false;
  private readonly clock = this.props.services.get(deviceKey).clock;
  private readonly account = this.props.services.get(accountEntryKey);

  override start(): void {
    this.listen(this.overview, () => this.reload());
    this.reload();
  }

  get detail(): string | null {
    return this.overview.syncStatusDetail;
  }

  /**
   * The first match wins, and an expired sign-in goes before any status. Failures are judged as a
   * group: 503 with -100 gives the network text, 503 with 405 the service text, 405 alone a count
   * of 1. A missing code counts as 0 and matches neither.
   */
  get title(): string {
    const { status, detail } = this;
    if (this.isExpired) return '登录已过期';
    if (status === 'paused') return '云同步已暂停';
    if (status === 'allSynced') return '已开启的内容已同步';
    if (status === 'syncing') {
      return this.entries.length > 0 ? `同步中 (${this.entries.length})` : '正在同步';
    }
    if (detail !== null) return '同步需要处理';
    const codes = this.failed.map(({ errorCode }) => errorCode ?? 0);
    if (codes.some(code => code === -100 || code === 408)) return '网络异常，将自动重试';
    if (codes.some(code => code >= 500 && code <= 599)) return '云服务异常，将自动重试';
    return `存在失败任务 (${codes.length})`;
  }

  /** What is under way beside the changes of this device. */
  get progress(): string | null {
    const { othersUnsent, pullProgress } = this.overview;
    return othersUnsent > 0 ? `另一台设备还在上传，剩余 ${othersUnsent} 项` : pullProgress;
  }

  /** What stands in place of the rows when there is none. */
  get emptyText(): string {
    if (this.status === 'paused') return '本机更改已保留，开启后继续同步';
    if (this.detail !== null) return '云端数据尚未同步完成';
    if (this.overview.othersUnsent > 0) return '另一台设备的内容还没有全部上传';
    return this.overview.periods?.isBusy ? '生理周期记录正在同步' : '已开启的内容没有待同步任务';
  }

  get canRetry(): boolean {
    return this.failed.length > 0;
  }

  /**
   * Looks the entry up again by key, since a card may pass an older one. A key that no longer
   * waits belongs to a held row and reads as done.
   */
  statusOf({ key }: SyncQueueEntry): ChangeStatus {
    const entry = this.waiting.get(key);
    if (!entry) return { tone: 'done', text: '已完成' };
    return statusOfChange(entry, this.overview.isSending(entry), this.clock.instant);
  }

  /** Keeps the rows in their places while a pointer or a finger is on them. */
  hold(): void {
    this.isHeld = true;
  }

  release(): void {
    // Without a hold the rows are already those of the overview, so there is nothing to catch up
    // on.
    if (!this.isHeld) return;
    this.isHeld = false;
    this.reload();
  }

  retryAll(): void {
    this.overview.retryAll();
  }

  retry(entry: SyncQueueEntry): void {
    this.overview.retry(entry);
  }

  async remove(entry: SyncQueueEntry): Promise<void> {
    const { services } = this.props;
    const question = removalQuestion(this.changes, entry, this.overview.isNeeded(entry));
    // The queue is untouched until the dialog is confirmed.
    if (!(await services.get(presenterKey).showConfirmDialog(question))) return;
    await storedOrTold(services, () => this.overview.remove(entry), '移除未完成，请重试');
  }

  async syncNow(): Promise<void> {
    // A press while a sync is under way is dropped.
    if (this.isSyncing) return;
    this.update(() => (this.isSyncing = true));
    await syncNowFromPanel(this.props.services);
    this.update(() => (this.isSyncing = false));
  }

  signIn(): void {
    void this.account.signIn();
  }

  openSettings(): void {
    // The panel gives way first, then the settings page opens.
    this.props.onLeft();
    this.props.services.get(pageOpenerKey).open(settingsPageKey, 'cloudSync');
  }

  private get entries(): readonly SyncQueueEntry[] {
    return [...this.waiting.values()];
  }

  private get failed(): readonly SyncQueueEntry[] {
    // An entry that is being sent again can still carry its old error message, so the message
    // alone doesn't make it a failure.
    return this.entries.filter(entry => entry.errorMessage && !this.overview.isSending(entry));
  }

  private reload(): void {
    // Without an account holder the panel closes and keeps its last state. A holder who isn't
    // signed in is the expired case below.
    if (!this.account.holder) {
      this.props.onLeft();
      return;
    }
    const { entries, status } = this.overview;
    this.update(() => {
      this.status = status;
      this.isExpired = !this.account.isSignedIn;
      // Has to be set before heldRows(), which looks up the current entries here.
      this.waiting = new Map(entries.map(entry => [entry.key, entry]));
      this.rows = this.isHeld ? this.heldRows() : entries;
    });
  }

  /** The rows in their places, with new ones behind them. */
  private heldRows(): readonly SyncQueueEntry[] {
    // Say a, b and c are shown, a has arrived and d is new: a keeps its old entry, b and c take
    // their current ones, and d goes to the end.
    const shown = new Set(this.rows.map(({ key }) => key));
    const rows = this.rows.map(row => this.waiting.get(row.key) ?? row);
    return [...rows, ...this.entries.filter(({ key }) => !shown.has(key))];
  }
}
