/*
 * Draws one alarm: its title, a large clock time, the lines below it and the two answers. It keeps
 * no state of its own. The overlay hands in the session, whether an answer is under way and what
 * went wrong, and a press goes back to it through the callbacks.
 */
import AlarmRounded from '@mui/icons-material/AlarmRounded';
import SnoozeRounded from '@mui/icons-material/SnoozeRounded';
import StopRounded from '@mui/icons-material/StopRounded';
import { clockText } from '../../calendar_core/days/date_texts.ts';
import type { PlannedReminder } from '../../platform/reminders.ts';
import styles from './reminder_alert_card.module.css';
import { ReminderLines } from './reminder_lines_view.tsx';
import { faceTimeOf } from './reminder_overlay.ts';

interface ReminderAlertCardProps {
  readonly session: PlannedReminder;
  /**
   * Those that wait behind this one, without counting it: three alarms give 2, and at 0 the line
   * is left out.
   */
  readonly remainingCount: number;
  /**
   * Disables both buttons, so that one answer is finished before another can be given.
   */
  readonly busy: boolean;
  /**
   * Null draws no error. A text appears below the buttons as an alert, which screen readers
   * announce by themselves.
   */
  readonly errorText: string | null;
  readonly onStop: () => void;
  readonly onSnooze: () => void;
}

/** The face of an alarm clock. */
export function ReminderAlertCard(props: ReminderAlertCardProps) {
  const { session, remainingCount, busy, errorText, onStop, onSnooze } = props;
  return (
    <div className={styles.card}>
      <div className={styles.column}>
        <div className={styles.above} />
        <div className={styles.heading}>
          <AlarmRounded />
          <h2 className={styles.title}>{session.title}</h2>
        </div>
        <div className={styles.time}>{clockText(faceTimeOf(session))}</div>
        <ReminderLines reminder={session} className={styles.body} />
        <div className={styles.app}>Corvel日历</div>
        <div className={styles.below} />
        {remainingCount > 0 && <div className={styles.remaining}>还有 {remainingCount} 条提醒待处理</div>}
        <button type="button" className={styles.snooze} disabled={busy} onClick={onSnooze}>
          <SnoozeRounded />5 分钟后
        </button>
        <button type="button" className={styles.stop} disabled={busy} onClick={onStop}>
          <StopRounded />
          停止该事件提醒
        </button>
        {errorText && (
          <div role="alert" className={styles.error}>
            {errorText}
          </div>
        )}
      </div>
    </div>
  );
}
