import { ServiceKey } from '../../app_state/services.ts';
import type { UsageEvents } from '../../app_state/usage_events.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import type { Cancel } from '../../base/time/clock.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import type { Ticker } from '../../base/time/ticker.ts';
import { missedNotice, reminderLines, seriesOf } from '../../calendar_core/time/reminder_lines.ts';
import type { OpenItemById } from '../../events/range/item_opener.ts';
import type { Device } from '../../platform/device.ts';
import { endOfReminded, isLongOver } from '../../platform/reminded_times.ts';
import { ownCalendarMark, type PlannedReminder, type ToldReminder } from '../../platform/reminders.ts';
import type { OpenLayers } from '../../ui_common/dialogs/open_layers.ts';
import type { ToastCenter } from '../../ui_common/feedback/toast_center.ts';
import type { NotificationManager } from '../plan/notification_manager.ts';
import { soundTestId } from '../settings/sound_test.ts';
import type { RingTone } from './ring_tone.ts';
import type { WindowNotices } from './window_notices.ts';

export const ringingRemindersKey = new ServiceKey<RingingReminders>('ringingReminders');

/** A reminder that has rung once, or that was missed, until the user has read it. */
export interface ReminderNotice {
  readonly reminder: PlannedReminder;
  readonly isMissed: boolean;
  /** When the device told it. */
  readonly since: number;
}

/** What was told longer ago has been heard already, before the window was loaded anew. */
const freshness = 10_000;

interface RingingNeeds {
  readonly device: Pick<Device, 'reminders' | 'clock' | 'windows' | 'isDemo'>;
  readonly notifications: Pick<NotificationManager, 'sessions' | 'planned' | 'holds' | 'ownerId'>;
  readonly tone: Pick<RingTone, 'start' | 'stop'>;
  readonly desktop: Pick<WindowNotices, 'follow' | 'tellMissed'>;
  readonly layers: OpenLayers;
  readonly toasts: ToastCenter;
  readonly ticker: Pick<Ticker, 'minutes'>;
  readonly usage: UsageEvents;
  readonly openItemById: OpenItemById;
  /** Up to when other devices of the account have told what was due since then. Never fails. */
  findToldUntil(from: number): Promise<number>;
}

/** What is needed to open the item of a push. */
interface PushedItemNeeds {
  readonly feature: 'todo' | 'schedule' | 'other';
  /** Fetches what is new: the item may not be here yet. */
  fetchNews(): Promise<void>;
}

/** Makes what the device tells heard and seen in this window, and opens what the user has pressed on the desktop. */
export class RingingReminders {
  /** Reminders that ring on until they are answered; the earliest comes first. */
  readonly alarms = new ValueNotifier<readonly PlannedReminder[]>([]);
  /** All others until they are read. The newest comes first, and of a series it stands alone. */
  readonly notices = new ValueNotifier<readonly ReminderNotice[]>([]);
  private leaveLayer: Cancel | null = null;
  private readonly opening = new Set<string>();
  /** Notices that were shown. The device may go on telling of one for a moment after it was closed here. */
  private readonly shown = new Set<string>();
  /** The notices that were in sight at the last minute. */
  private inSight: readonly ReminderNotice[] = [];

  constructor(private readonly needs: RingingNeeds) {}

  start(): void {
    const { notifications, ticker, device, tone } = this.needs;
    notifications.sessions.listen(() => this.follow());
    notifications.planned.listen(() => this.dropOver());
    // The ticker rests while the window is hidden.
    ticker.minutes.listen(() => {
      this.settleRead();
      this.dropOver();
    });
    // Without a connection, nobody could stop the tone any more.
    device.windows.isConnected.listen(() => tone.stop());
    this.follow();
  }

  /** Opens what a notice in this window is about. */
  open(reminder: PlannedReminder): void {
    void this.openOnce(reminder);
  }

  close(ids: readonly string[]): void {
    this.hide(ids);
    this.settleSoon(ids);
  }

  /** Ends reminders that were told in another way, even if they are still to come. */
  silence(ids: readonly string[]): void {
    this.hide(ids);
    this.needs.device.reminders.settle(ids).catch(error => console.error('[RingingReminders]', error));
  }

  private follow(): void {
    const told = this.needs.notifications.sessions.value;
    const ringing = told.filter(({ state }) => state === 'ringing').map(({ reminder }) => reminder);
    this.showAlarms(ringing.filter(reminder => reminder.isContinuous));
    this.showNotices(told);
    const { instant } = this.needs.device.clock;
    const withText = (reminder: PlannedReminder) => {
      return { ...reminder, body: reminderLines(reminder, instant, deviceTimeZone()).join('\n') };
    };
    this.needs.desktop.follow(ringing.map(withText), reminder => {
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
      .filter(one => !this.shown.has(nameOf(one)));
    if (added.length === 0) return;
    for (const one of added) this.shown.add(nameOf(one));
    const [missed, ringing] = [true, false].map(isMissed =>
      added
        .filter(({ state }) => (state === 'missed') === isMissed)
        .map(({ reminder, since }) => ({ reminder, isMissed, since })),
    );
    const isHeard = added.some(
      ({ state, since }) => state === 'ringing' && clock.instant - since < freshness,
    );
    if (isHeard && this.alarms.value.length === 0) this.needs.tone.start({ loop: false });
    this.add(ringing ?? []);
    if (missed && missed.length > 0) void this.showMissed(missed);
  }

  /** Shows what was missed, without what the user has heard of on another device. */
  private async showMissed(missed: readonly ReminderNotice[]): Promise<void> {
    const { desktop, device, notifications } = this.needs;
    const until = await this.needs.findToldUntil(Math.min(...missed.map(({ reminder }) => reminder.time)));
    const news = missed.filter(({ reminder }) => reminder.time > until && notifications.holds(reminder));
    this.add(news);
    if (news.length > 0) {
      const reminders = news.map(({ reminder }) => reminder);
      const plan = await device.reminders.readPlan();
      desktop.tellMissed(missedNotice(reminders, plan, device.clock.instant, deviceTimeZone()));
    }
    // Told once is enough, also when the app is started again.
    this.settleSoon(missed.map(({ reminder }) => reminder.id));
  }

  private add(added: readonly ReminderNotice[]): void {
    if (added.length === 0) return;
    const series = new Map<string, ReminderNotice>();
    const all = [...this.notices.value, ...added].sort((a, b) => b.reminder.time - a.reminder.time);
    for (const notice of all) {
      const name = seriesOf(notice.reminder);
      if (!series.has(name)) series.set(name, notice);
    }
    this.notices.value = [...series.values()];
    this.dropOver();
    const left = new Set(this.notices.value);
    const gone = all.filter(notice => !left.has(notice)).map(({ reminder }) => reminder.id);
    this.settleSoon(gone);
  }

  /**
   * Opens the item of a reminder. Until it is shown the device keeps the reminder in mind: this window may be closed
   * before.
   */
  private async openOnce(reminder: PlannedReminder): Promise<void> {
    const { id, payload } = reminder;
    if (this.opening.has(id)) return;
    this.opening.add(id);
    this.hide([id]);
    try {
      if (id.startsWith(ownCalendarMark)) {
        this.needs.toasts.showOverlayToast('这是你自己日历中的提醒，退出登录后可以查看');
      } else if (payload !== soundTestId) {
        await this.openItem(this.needs.notifications.ownerId(reminder));
      }
      await this.settle([id]);
      this.opening.delete(id);
    } catch (error) {
      console.error('[RingingReminders]', error);
    }
  }

  /** Opens what a notice is about. */
  async openItem(payload: string, pushed?: PushedItemNeeds): Promise<void> {
    const { usage, device, toasts, openItemById } = this.needs;
    if (!device.isDemo) {
      const feature = payload.startsWith('course_occurrence:') ? 'course' : (pushed?.feature ?? 'other');
      const tap = { action: 'tap', trigger: 'user', channel: 'notification' };
      usage.record('reminder_action', { feature_schema: 'features_v1', feature, ...tap });
    }
    usage.record('notification_tap');
    let isOpen = await openItemById(payload);
    if (!isOpen && pushed) {
      await pushed.fetchNews();
      isOpen = await openItemById(payload);
    }
    if (!isOpen) toasts.showOverlayToast('这条提醒对应的日程或待办已被删除或改动');
  }

  private hide(ids: readonly string[]): void {
    const left = this.notices.value.filter(({ reminder }) => !ids.includes(reminder.id));
    if (left.length < this.notices.value.length) this.notices.value = left;
  }

  /** Closes notices that need no reading: what they are about is done, deleted, moved or over by now. */
  private dropOver(): void {
    const { instant } = this.needs.device.clock;
    const over = this.notices.value
      .filter(({ reminder, isMissed, since }) => {
        const zone = deviceTimeZone();
        const isOver = isMissed
          ? isLongOver(zone, reminder, instant)
          : endOfReminded(zone, reminder) <= instant;
        // The clock ran ahead, and the reminder rings at its time.
        const isAhead = since > instant + freshness;
        return isOver || isAhead || !this.needs.notifications.holds(reminder);
      })
      .map(({ reminder }) => reminder.id);
    if (over.length > 0) this.close(over);
  }

  /** Ends the notices of the desktop that have been in sight here for a minute. */
  private settleRead(): void {
    const { value } = this.notices;
    const read = value.filter(notice => this.inSight.includes(notice)).map(({ reminder }) => reminder.id);
    this.inSight = value;
    this.settleSoon(read);
  }

  private settleSoon(ids: readonly string[]): void {
    this.settle(ids).catch(error => console.error('[RingingReminders]', error));
  }

  /**
   * Tells the device what was answered, but only of what it still tells: after the clock was set back, others are to
   * come again.
   */
  private async settle(ids: readonly string[]): Promise<void> {
    const { reminders } = this.needs.device;
    const told = new Set(reminders.told.value.map(({ reminder }) => reminder.id));
    const left = ids.filter(id => told.has(id));
    if (left.length > 0) await reminders.settle(left);
  }
}

/** Names one telling of a reminder. What was told by a clock that ran ahead is told again. */
function nameOf({ reminder, since }: ToldReminder): string {
  return `${reminder.id} ${since}`;
}
