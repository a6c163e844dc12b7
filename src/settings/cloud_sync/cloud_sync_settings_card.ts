import { accountEntryKey } from '../../app_state/account_entry.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { userManagerKey } from '../../cloud/session/user_manager.ts';
import { anySyncScopeEnabled } from '../../cloud/sync_scopes.ts';
import { syncFailed } from '../../cloud/ui/sync_now.ts';
import { syncOverviewKey } from '../../cloud/unsent/sync_overview.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';

interface SyncSituation {
  readonly title: string;
  readonly icon: 'off' | 'cloud' | 'failed' | 'syncing' | 'done';
  readonly text: string;
}

export class CloudSyncSettingsState extends ViewState<Services> {
  isSyncing = false;
  readonly settings = this.props.get(appSettingsKey);
  private readonly overview = this.props.get(syncOverviewKey);
  private readonly users = this.props.get(userManagerKey);

  override start(): void {
    this.listen(this.overview, () => this.update());
  }

  get isPaused(): boolean {
    return !this.settings.enableCloudSync || !anySyncScopeEnabled(this.settings);
  }

  get isSignedIn(): boolean {
    return this.users.hasUsableCloudSession;
  }

  /** Whether the last sync has failed, also that of a session that has ended. */
  get hasFailed(): boolean {
    return !this.isPaused && this.overview.status === 'failed';
  }

  get periodsProblem(): string | null {
    return this.overview.periodsProblem;
  }

  get situation(): SyncSituation {
    if (this.isPaused) {
      const text = this.settings.enableCloudSync ? '尚未选择同步内容' : '此设备云同步已暂停，本机更改会保留';
      return { title: '云同步已暂停', icon: 'off', text };
    }
    if (!this.isSignedIn) {
      return { title: '未登录', icon: 'cloud', text: '登录后，已开启的内容会同步到当前账号' };
    }
    const { status } = this.overview;
    if (status === 'failed') {
      return { title: '同步需要处理', icon: 'failed', text: '部分内容同步失败，本机记录已保留' };
    }
    return status === 'syncing'
      ? { title: '正在同步', icon: 'syncing', text: '正在同步已开启的内容' }
      : { title: '已同步', icon: 'done', text: '已开启的内容已同步' };
  }

  async press(): Promise<void> {
    if (!this.isSignedIn) return this.props.get(accountEntryKey).signIn();
    if (this.isSyncing) return;
    this.update(() => (this.isSyncing = true));
    try {
      await this.overview.requestManualSync();
    } catch (error) {
      console.error('[CloudSyncSettings]', error);
      this.props.get(toastCenterKey).showErrorToast(syncFailed);
    }
    this.update(() => (this.isSyncing = false));
  }
}
