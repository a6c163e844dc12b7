import { DateTime } from '../../base/time/date_time.ts';
import { dateText } from '../../calendar_core/days/date_texts.ts';

/** How long somebody has had the account. Both are seconds since 1970; null where the first is not known. */
export function usageText(createdAt: number, now: number): string | null {
  if (createdAt <= 0) return null;
  const dayOf = (seconds: number) => DateTime.fromInstant(seconds * 1000).toDeviceTime();
  const days = dayOf(now).daysSince(dayOf(createdAt));
  if (days <= 0) return '今天是您使用 Corvel日历 的第 1 天';
  return `自${dateText(dayOf(createdAt))}起，已使用 ${days} 天`;
}
