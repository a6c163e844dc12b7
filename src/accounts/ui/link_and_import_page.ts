import type { Services } from '../../app_state/services.ts';
import { calendarSubscriptionsKey } from '../../events/calendars/calendar_subscriptions.ts';
import { TabController } from '../../ui_common/segments/tab_controller.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { accountSyncKey } from '../sync/account_sync.ts';
import { tellAdded } from './tell_added.ts';

/** 关联与导入: the ways to bring calendars in. */
export class LinkAndImportState extends ViewState<{ readonly services: Services }> {
  readonly tabs = new TabController();
  readonly canLinkAccounts = this.props.services.get(accountSyncKey).canLinkAccounts;
  readonly canSubscribe = this.props.services.find(calendarSubscriptionsKey) !== null;
  isImporting = false;
  /** How often the user has subscribed here. The form begins anew after each time. */
  subscribedCount = 0;

  async importIcsFile(pickAndImport: () => Promise<void>): Promise<void> {
    if (this.isImporting) return;
    this.update(() => {
      this.isImporting = true;
    });
    await pickAndImport().finally(() =>
      this.update(() => {
        this.isImporting = false;
      }),
    );
  }

  onSubscriptionCreated(): void {
    this.update(() => {
      this.subscribedCount += 1;
    });
    tellAdded(this.props.services, '订阅已创建');
  }
}
