import { withTimeLimit } from '../../base/async/time_limit.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import type { Device } from '../../platform/device.ts';
import { momentIn } from '../../platform/reminded_times.ts';
import type { PlannedReminder } from '../../platform/reminders.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import type { NotificationManager } from '../plan/notification_manager.ts';
import type { RingingReminders } from './ringing_reminders.ts';

const longestWait = 5_000;

export interface ReminderOverlayProps {
  readonly ringing: Pick<RingingReminders, 'alarms'>;
  readonly notifications: Pick<NotificationManager, 'stopAllOf'>;
  readonly device: Pick<Device, 'reminders' | 'clock'>;
}

/** What rings until the user answers, one after the other. */
export class ReminderOverlayState extends ViewState<ReminderOverlayProps> {
  sessions: readonly PlannedReminder[] = [];
  busy = false;
  errorText: string | null = null;

  override start(): void {
    this.listen(this.props.ringing.alarms, () => this.refreshSessions());
    this.refreshSessions();
  }

  /** Stops an alarm or puts it off. Stopping one ends all reminders of its item at that time. */
  async actOnSession(session: PlannedReminder, snooze: boolean): Promise<void> {
    if (this.busy) return;
    this.update(() => {
      this.busy = true;
      this.errorText = null;
    });
    const { device, notifications } = this.props;
    try {
      const answer = snooze ? device.reminders.snooze(session.id) : notifications.stopAllOf(session);
      await withTimeLimit(device.clock, longestWait, answer);
    } catch (error) {
      console.error('[ReminderOverlay]', error);
      this.errorText = snooze ? '延迟提醒未成功，请重试' : '停止提醒未成功，请重试';
    }
    this.busy = false;
    this.refreshSessions();
  }

  /** While an answer is on its way, the card does not change under the finger. */
  private refreshSessions(): void {
    if (this.busy) return;
    const [first] = this.sessions;
    this.update(() => {
      this.sessions = this.props.ringing.alarms.value;
      if (this.sessions[0]?.id !== first?.id) this.errorText = null;
    });
  }
}

/** What the face of the alarm clock shows: when it begins, else when it rings. */
export function faceTimeOf(reminder: PlannedReminder): DateTime {
  const { begin } = reminder;
  return momentIn(deviceTimeZone(), begin && !begin.isAllDay ? begin : reminder);
}
