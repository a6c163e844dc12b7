import { ServiceKey } from '../../app_state/services.ts';
import type { UsageEvents } from '../../app_state/usage_events.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import type { Cancel } from '../../base/time/clock.ts';
import type { Ticker } from '../../base/time/ticker.ts';
import type { OpenItemById } from '../../events/range/item_opener.ts';
import type { Device } from '../../platform/device.ts';
import { ownCalendarMark, type PlannedReminder, type ToldReminder } from '../../platform/reminders.ts';
import type { OpenLayers } from '../../ui_common/dialogs/open_layers.ts';
import type { ToastCenter } from '../../ui_common/feedback/toast_center.ts';
import type { NotificationManager } from '../plan/notification_manager.ts';
import { soundTestId } from '../settings/sound_test.ts';
import type { RingTone } from './ring_tone.ts';
import type { WindowNotices } from './window_notices.ts';

export const ringingRemindersKey = new ServiceKey<RingingReminders>('ringingReminders');

/** One that has rung once, or that was missed, until the user has read it. */
export interface ReminderNotice {
  readonly reminder: PlannedReminder;
  readonly isMissed: boolean;
  /** When this window began to show it. */
  readonly since: number;
}

/** What is told later than this has been heard already, before the window was loaded anew. */
const freshness = 10_000;
/** The desktop's own notice goes after it has been in sight here for so long. */
const readingTime = 10_000;

interface RingingNeeds {
  readonly device: Pick<Device, 'reminders' | 'clock' | 'windows' | 'isDemo'>;
  readonly notifications: Pick<NotificationManager, 'sessions' | 'planned' | 'holds' | 'ownerId'>;
  readonly tone: Pick<RingTone, 'start' | 'stop'>;
  readonly desktop: Pick<WindowNotices, 'follow'>;
  readonly layers: OpenLayers;
  readonly toasts: ToastCenter;
  readonly ticker: Pick<Ticker, 'minutes'>;
  readonly usage: UsageEvents;
  readonly openItemById: OpenItemById;
}

/** Makes what the device tells heard and seen in this window, and opens what the user has pressed on the desktop. */
export class RingingReminders {
  /** They ring on until they are answered; the earliest comes first. */
  readonly alarms = new ValueNotifier<readonly PlannedReminder[]>([]);
  readonly notices = new ValueNotifier<readonly ReminderNotice[]>([]);
  private leaveLayer: Cancel | null = null;
  private readonly opening = new Set<string>();
  /** The device may go on telling of one for a moment after it was closed here. */
  private readonly shown = new Set<string>();

  constructor(private readonly needs: RingingNeeds) {}

  start(): void {
    const { notifications, ticker, device, tone } = this.needs;
    notifications.sessions.listen(() => this.follow());
    notifications.planned.listen(() => this.dropOver());
    // It rests while the window is hidden.
    ticker.minutes.listen(() => this.settleRead());
    // Nobody could stop it any more.
    device.windows.isConnected.listen(() => tone.stop());
    this.follow();
  }

  /** Opens what a notice in this window is about. */
  open(reminder: PlannedReminder): void {
    void this.openOnce(reminder);
  }

  close(ids: readonly string[]): void {
    this.hide(ids);
    this.settle(ids).catch(error => console.error('[RingingReminders]', error));
  }

  private follow(): void {
    const told = this.needs.notifications.sessions.value;
    const ringing = told.filter(({ state }) => state === 'ringing').map(({ reminder }) => reminder);
    this.showAlarms(ringing.filter(reminder => reminder.isContinuous));
    this.showNotices(told);
    this.needs.desktop.follow(ringing, reminder => {
      // An alarm waits in the window, to be stopped or put off.
      if (!reminder.isContinuous) this.open(reminder);
    });
    for (const { reminder, state } of told) if (state === 'opened') void this.openOnce(reminder);
  }

  private showAlarms(unsorted: readonly PlannedReminder[]): void {
    const alarms = unsorted.toSorted((a, b) => a.time - b.time);
    const before = this.alarms.value;
    const isNew = alarms.some(({ id }) => !before.some(other => other.id === id));
    if (!isNew && alarms.length === before.length) return;
    const { tone, layers } = this.needs;
    if (alarms.length === 0) {
      tone.stop();
      this.leaveLayer?.();
      this.leaveLayer = null;
    } else {
      if (isNew) tone.start({ loop: true });
      // The back gesture leads nowhere meanwhile.
      this.leaveLayer ??= layers.add(() => {});
    }
    this.alarms.value = alarms;
  }

  private showNotices(told: readonly ToldReminder[]): void {
    const { clock } = this.needs.device;
    const added = told
      .filter(({ state, reminder }) => state === 'missed' || (state === 'ringing' && !reminder.isContinuous))
      .filter(({ reminder }) => !this.shown.has(reminder.id))
      .map(({ reminder, state }) => ({ reminder, isMissed: state === 'missed', since: clock.instant }));
    if (added.length === 0) return;
    for (const { reminder } of added) this.shown.add(reminder.id);
    const isHeard = added.some(
      ({ reminder, isMissed }) => !isMissed && clock.instant - reminder.time < freshness,
    );
    if (isHeard && this.alarms.value.length === 0) this.needs.tone.start({ loop: false });
    this.notices.value = [...this.notices.value, ...added];
    // Told once is enough, also when the app is started again.
    const missed = added.filter(({ isMissed }) => isMissed).map(({ reminder }) => reminder.id);
    this.settle(missed).catch(error => console.error('[RingingReminders]', error));
  }

  /** Until it is shown the device keeps it in mind: this window may be closed before. */
  private async openOnce(reminder: PlannedReminder): Promise<void> {
    const { id, payload } = reminder;
    if (this.opening.has(id)) return;
    this.opening.add(id);
    this.hide([id]);
    try {
      if (id.startsWith(ownCalendarMark)) {
        this.needs.toasts.showOverlayToast('这是您自己日历中的提醒，退出登录后可以查看');
      } else if (payload !== soundTestId) {
        await this.openItem(this.needs.notifications.ownerId(reminder));
      }
      await this.settle([id]);
      this.opening.delete(id);
    } catch (error) {
      console.error('[RingingReminders]', error);
    }
  }

  /** What a notice is about. `fetchNews`: it may be so new that it is not here yet. */
  async openItem(payload: string, fetchNews?: () => Promise<void>): Promise<void> {
    const { usage, device, toasts, openItemById } = this.needs;
    if (!device.isDemo) {
      const feature = payload.startsWith('course_occurrence:') ? 'course' : 'other';
      const tap = { action: 'tap', trigger: 'user', channel: 'notification' };
      usage.record('reminder_action', { feature_schema: 'features_v1', feature, ...tap });
    }
    usage.record('notification_tap');
    let isOpen = await openItemById(payload);
    if (!isOpen && fetchNews) {
      await fetchNews();
      isOpen = await openItemById(payload);
    }
    if (!isOpen) toasts.showOverlayToast('提醒的内容已被删除或改动');
  }

  private hide(ids: readonly string[]): void {
    const left = this.notices.value.filter(({ reminder }) => !ids.includes(reminder.id));
    if (left.length < this.notices.value.length) this.notices.value = left;
  }

  /** What is done, deleted or moved by now needs no reading. */
  private dropOver(): void {
    const over = this.notices.value.filter(({ reminder }) => !this.needs.notifications.holds(reminder));
    this.hide(over.map(({ reminder }) => reminder.id));
  }

  private settleRead(): void {
    const { device, notifications } = this.needs;
    const told = new Set(notifications.sessions.value.map(({ reminder }) => reminder.id));
    const read = this.notices.value.filter(({ since }) => device.clock.instant - since > readingTime);
    const ids = read.map(({ reminder }) => reminder.id).filter(id => told.has(id));
    this.settle(ids).catch(error => console.error('[RingingReminders]', error));
  }

  private async settle(ids: readonly string[]): Promise<void> {
    if (ids.length > 0) await this.needs.device.reminders.settle(ids);
  }
}
