import { DateTime } from '../../base/time/date_time.ts';
import { clockText, monthDayText } from '../../calendar_core/days/date_texts.ts';
import { estimateTexts } from '../rules/estimate_texts.ts';
import type { CycleManager } from '../store/cycle_manager.ts';

interface ReminderStatusNeeds {
  readonly cycles: Pick<
    CycleManager,
    'reminderSettings' | 'currentSettings' | 'estimate' | 'privateReminder'
  >;
  readonly enableAppNotifications: boolean;
  /** What keeps the device from telling the reminder. */
  readonly warning: string | null;
  /** Whether the service tells it, too: its other channels go on without this device. */
  readonly isToldByCloud?: boolean;
  /** The present time in milliseconds since 1970. */
  readonly now: number;
}

export const cloudChannels = '；云端渠道由账号提醒设置控制';

/** What the reminder will do, or why it does nothing. */
export function cycleReminderStatusText(needs: ReminderStatusNeeds): string {
  const { cycles, enableAppNotifications, warning, isToldByCloud = false, now } = needs;
  const { estimate, privateReminder } = cycles;
  if (!cycles.reminderSettings.reminders) return '在预计开始范围之前提醒';
  if (!enableAppNotifications) {
    return `本机通知已关闭${isToldByCloud ? cloudChannels : '，请在声音与提醒中开启'}`;
  }
  if (cycles.currentSettings.predictionPaused) return '预测已暂停，暂不安排提醒';
  if (!estimate.nextStart) return `${estimateTexts[estimate.status]}有预计日期后会安排提醒。`;
  if (warning) return warning;
  if (!privateReminder) return '本次预计范围已过，更新经期记录后再安排提醒';
  if (privateReminder.time <= now) return '本次提醒时间已到，下次经期预测更新后再提醒';
  const time = DateTime.fromInstant(privateReminder.time).toDeviceTime();
  return `下次提醒：${monthDayText(time)} ${clockText(time)}`;
}
