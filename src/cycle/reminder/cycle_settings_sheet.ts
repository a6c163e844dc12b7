import { appMomentsKey } from '../../app_state/app_moments.ts';
import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { ClockTime } from '../../base/time/clock_time.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { notificationManagerKey } from '../../reminders/plan/notification_manager.ts';
import { windowNoticesKey } from '../../reminders/ringing/window_notices.ts';
import { zoneLabel } from '../../ui_common/pickers/time_zones/zone_labels.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { cycleSyncKey } from '../cloud/cycle_sync.ts';
import { BusyGuard } from '../page/busy_guard.ts';
import { type CycleManager, cycleManagerKey } from '../store/cycle_manager.ts';
import { cloudChannels, cycleReminderStatusText } from './reminder_status.ts';

interface CycleSettingsInput {
  readonly services: Services;
}

/**
 * The settings of periods: the usual cycle, the days in the calendar and the reminder. Each change is stored at once.
 */
export class CycleSettingsState extends ViewState<CycleSettingsInput> {
  readonly guard = new BusyGuard(this.props.services);
  /** The sync with the cloud. Null without a service. */
  readonly sync = this.props.services.find(cycleSyncKey);
  /** What keeps the device from telling the reminder. */
  warning: string | null = null;

  override start(): void {
    const { services } = this.props;
    this.listen(this.cycles.revision, () => this.update());
    this.listen(this.guard.isBusy, () => this.update());
    this.listen(services.get(appSettingsKey).settingsRevision, () => this.update());
    this.listen(services.get(tickerKey).minutes, () => this.update());
    // The user may have allowed notices meanwhile.
    this.own(services.get(appMomentsKey).join('CycleSettings', { back: () => this.checkReminder() }));
    void this.checkReminder();
  }

  get cycles(): CycleManager {
    return this.props.services.get(cycleManagerKey);
  }

  get isBusy(): boolean {
    return this.guard.isBusy.value;
  }

  get reminderText(): string {
    const { services } = this.props;
    const { enableAppNotifications } = services.get(appSettingsKey);
    const now = services.get(deviceKey).clock.instant;
    return cycleReminderStatusText({
      cycles: this.cycles,
      enableAppNotifications,
      warning: this.warning,
      isToldByCloud: this.isToldByCloud,
      now,
    });
  }

  /** Whether the service may tell the reminder, whatever becomes of it here. */
  private get isToldByCloud(): boolean {
    const hasRule = this.cycles.currentSettings.reminderRuleId !== '';
    return hasRule && this.sync?.isCycleCloudSyncAvailable === true;
  }

  get canAskForNotices(): boolean {
    return this.props.services.get(windowNoticesKey).permission.value === 'askable';
  }

  get reminderTime(): ClockTime {
    const { reminderMinutes } = this.cycles.reminderSettings;
    return new ClockTime(Math.floor(reminderMinutes / 60), reminderMinutes % 60);
  }

  /** Names the zone by whose clocks the reminder rings. */
  get zoneText(): string | null {
    const { reminderTimezone } = this.cycles.currentSettings;
    const now = DateTime.fromInstant(this.props.services.get(deviceKey).clock.instant);
    return reminderTimezone && `${this.sync ? '账号时区' : '时区'}：${zoneLabel(reminderTimezone, now)}`;
  }

  saveSettings(changes: Parameters<CycleManager['saveSettings']>[0]): Promise<void> {
    return this.guard.runCyclePageAction(() => this.cycles.saveSettings(changes));
  }

  saveReminder(changes: Parameters<CycleManager['saveReminderSettings']>[0]): Promise<void> {
    return this.guard.runCyclePageAction(() => this.cycles.saveReminderSettings(changes));
  }

  setTime({ hour, minute }: ClockTime): Promise<void> {
    return this.saveReminder({ reminderMinutes: hour * 60 + minute });
  }

  /** Switches the reminder on or off. It is set whatever the user answers the browser. */
  setReminders(reminders: boolean): Promise<void> {
    const { services } = this.props;
    // The browser can be asked only right after a press.
    if (reminders && services.get(appSettingsKey).enableAppNotifications) void this.askForNotices();
    return this.saveReminder({ reminders });
  }

  async askForNotices(): Promise<void> {
    await this.props.services.get(windowNoticesKey).ask();
    await this.checkReminder();
  }

  /** Checks whether the device has the reminder in its plan and can tell it. */
  async checkReminder(): Promise<void> {
    const { services } = this.props;
    const notifications = services.get(notificationManagerKey);
    await notifications.refreshNotificationPermission();
    const isPlanned = await notifications.rebuildLocalReminders().then(
      () => true,
      () => false,
    );
    const isAllowed = notifications.systemNotificationsAllowed.value;
    this.update(() => {
      if (!isPlanned) this.warning = '本机提醒暂未安排成功，请检查通知权限后重试';
      else if (isAllowed) this.warning = null;
      else this.warning = `本机系统通知未开启${this.isToldByCloud ? cloudChannels : ''}`;
    });
  }
}
