import { DateTime } from '../../base/time/date_time.ts';
import { dateText } from '../../calendar_core/days/date_texts.ts';

const day = 24 * 60 * 60;

/** How long somebody has had the account. Both are seconds since 1970; null where the first is not known. */
export function usageText(createdAt: number, now: number): string | null {
  if (createdAt <= 0) return null;
  const days = Math.trunc((now - createdAt) / day);
  if (days <= 0) return '今天是您使用 Corvel日历 的第 1 天';
  return `自${dateText(DateTime.fromInstant(createdAt * 1000).toDeviceTime())}起，已使用 ${days} 天`;
}
