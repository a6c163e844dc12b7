import type { JoinedEffects, RecordChange } from '../../app_state/effects.ts';
import { ServiceKey } from '../../app_state/services.ts';
import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import type { CalendarAccountManager } from '../../events/calendars/calendar_account_manager.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { CalendarItem } from '../../events/model/calendar_item.ts';
import { todoSeriesFieldsChanged } from '../../events/series/schedule_changes.ts';
import type { Device } from '../../platform/device.ts';
import type { ToastCenter } from '../../ui_common/feedback/toast_center.ts';
import type { NotificationManager } from '../plan/notification_manager.ts';
import type { WindowNotices } from '../ringing/window_notices.ts';

export const backgroundRingingKey = new ServiceKey<BackgroundRinging>('backgroundRinging');

interface BackgroundRingingNeeds {
  readonly device: Pick<Device, 'reminders' | 'isDemo' | 'abilities' | 'tray'>;
  readonly settings: Pick<AppSettings, 'ringsInBackground' | 'enableAppNotifications' | 'change'>;
  readonly effects: Pick<JoinedEffects, 'join'>;
  readonly calendars: Pick<CalendarAccountManager, 'findCalendarCategory'>;
  readonly notifications: Pick<NotificationManager, 'rebuildLocalReminders'>;
  readonly desktop: Pick<WindowNotices, 'permission'>;
  readonly toasts: Pick<ToastCenter, 'showErrorToast'>;
}

/** Whether reminders ring after the last window is closed. Nothing stays behind that the user has not agreed to. */
export class BackgroundRinging {
  /** Whether the question is open. It is asked when the user has saved a reminder for the first time. */
  readonly isAsking = new ValueNotifier(false);
  /** On a phone: what has to happen before the reminder that was saved last rings also while the app is closed. */
  readonly waitsFor = new ValueNotifier<'network' | 'start' | null>(null);
  /** How many reminders were saved since this start, and of how many the service has heard. */
  saved = 0;
  private heard = 0;
  /** Whether the question offers 开机自启, too: else nothing rings after the machine was started again. */
  canStartAtLogIn = false;

  constructor(private readonly needs: BackgroundRingingNeeds) {}

  start(): void {
    this.needs.effects.join({
      queue: async changes => {
        if (changes.some(change => this.isReminderSet(change))) this.reminderSaved();
      },
    });
  }

  /** Called when a reminder was saved. Of those of events and todos it hears by itself. */
  reminderSaved(): void {
    this.saved++;
    this.askIfNew().catch(error => console.error('[BackgroundRinging]', error));
  }

  /**
   * Notes what has come of a report that was made when so many reminders were saved: it has arrived, or waits for
   * something.
   */
  noteReport(saved: number, waitsFor: 'network' | 'start' | null): void {
    if (!waitsFor) this.heard = saved;
    this.waitsFor.value = this.saved > this.heard ? waitsFor : null;
  }

  answer(ringsInBackground: boolean, startsAtLogIn = false): void {
    this.isAsking.value = false;
    this.needs.settings.change({ ringsInBackground });
    if (!startsAtLogIn) return;
    this.needs.device.tray.startAtLogIn(true).catch(error => {
      console.error('[BackgroundRinging]', error);
      this.needs.toasts.showErrorToast('开机自启没有开启，请在“软件设置”中重试');
    });
  }

  private isReminderSet({ operation, record, previous }: RecordChange): boolean {
    if (operation === 'delete' || !(record instanceof CalendarItem) || !this.reminds(record)) return false;
    return !(previous instanceof CalendarItem) || todoSeriesFieldsChanged(previous, record);
  }

  private reminds(item: CalendarItem): boolean {
    if (!(item instanceof CalendarEvent)) return Boolean(item.reminders?.length);
    const calendar = this.needs.calendars.findCalendarCategory(item.categoryId);
    return Boolean(item.effectiveReminders(calendar?.googleDefaultReminders ?? null)?.length);
  }

  private async askIfNew(): Promise<void> {
    const { settings, device, notifications, desktop } = this.needs;
    const isOpen = () => settings.ringsInBackground === null && settings.enableAppNotifications;
    if (!isOpen() || this.isAsking.value || device.isDemo) return;
    // A phone needs no more than the right to show notices. An iPhone gives it to none of the pages in its browser.
    const canRing = device.abilities.ringsWhenClosed
      ? (await device.reminders.abilities()).alarms
      : desktop.permission.value === 'askable' || desktop.permission.value === 'homeScreen';
    if (!canRing) return;
    await notifications.rebuildLocalReminders();
    const plan = await device.reminders.readPlan();
    this.canStartAtLogIn = (await device.tray.abilities()).startsAtLogIn === false;
    this.isAsking.value = isOpen() && (plan?.reminders.length ?? 0) > 0;
  }
}
