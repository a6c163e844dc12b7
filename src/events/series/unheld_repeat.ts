/*
 * Finds the first reason why an outside calendar cannot store a repeat and returns it as text for
 * the user; null means that nothing stands in the way. `unheldRepeat` settles single changed days
 * and lunar repeats itself and passes other rules to `unheldRule`, which gives Outlook its own
 * test and judges the rest by RRULE. `unheldRhythm` looks at a change instead, and refuses it only
 * where the synced fingerprint marks the old rule as unheld.
 */
import type { CalendarAccountType } from '../../app_state/enumerations.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { isHeldByRrule } from '../../calendar_core/ics/month_days.ts';
import { repeatsOwnDate } from '../../calendar_core/recurrence/day_patterns.ts';
import type { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import { unheldRuleFingerprint } from './recurrence_fingerprint.ts';
import { isRescheduled } from './schedule_changes.ts';

const unheldGoogleRule = '此 Google 日程包含暂不支持的重复规则，请在 Google 日历中修改重复设置';

/** Why no server of another program can hold how this event repeats; null when it can. */
export function unheldRepeat(
  event: CalendarEvent,
  account: CalendarAccountType | null = null,
): string | null {
  const { recurrence, start, specialData, recurrenceId, googleSyncedRecurrenceFingerprint } = event;
  if (!recurrence) return null;
  // Has to come before the plain `recurrenceId` test, which would otherwise answer for Google
  // exceptions too.
  if (recurrenceId !== '' && googleSyncedRecurrenceFingerprint) {
    const isUnheld = googleSyncedRecurrenceFingerprint === unheldRuleFingerprint;
    return isUnheld ? unheldGoogleRule : '暂不支持为 Google 循环例外日程设置独立重复规则';
  }
  if (recurrenceId !== '') return '循环日程中单独修改的一天不能再设置重复';
  const unheld = specialData?.isLunar ? '这个日历不支持按农历重复' : unheldRule(recurrence, start, account);
  // Null passes through `&&` unchanged. The advice is added only here, so the refusals for single
  // days above go without it.
  return unheld && `${unheld}，请换一种重复方式，或改存到「默认」日历`;
}

function unheldRule(
  rule: RecurrenceRule,
  start: DateTime | null,
  account: CalendarAccountType | null,
): string | null {
  // Tested before `start`, since these flags rule a repeat out even for an item without a date.
  if (rule.skipHolidays || rule.skipAdjustedWorkdays) return '这个日历不支持按法定节假日重复';
  if (!start) return null;
  if (account === 'outlook') return unheldAtOutlook(rule, start);
  return isHeldByRrule(rule, start) ? null : '这个日历不支持同时在 29 至 31 日中的几天重复';
}

/** Outlook knows one day of one month, counted from its beginning, or the last one. */
function unheldAtOutlook(rule: RecurrenceRule, start: DateTime): string | null {
  const { frequency, monthlyType, byMonths } = rule;
  if (frequency !== 'monthly' && frequency !== 'yearly') return null;
  if (frequency === 'yearly' && start.month === 2 && start.day === 29 && repeatsOwnDate(rule, start))
    return 'Outlook 日历不支持每年在2月29日重复';
  if (frequency === 'yearly' && byMonths && byMonths.length > 1)
    return 'Outlook 日历不支持在一年的多个月份重复';
  if (monthlyType?.type === 'MonthlyWeekday') {
    const isHeld = [1, 2, 3, 4, -1].includes(monthlyType.weekNumber);
    return isHeld ? null : 'Outlook 日历只支持每月第一到第四个或最后一个星期几';
  }
  // Without a day the default 1 passes. [15] and [-1] are held, [1, 15] fails for its second day,
  // and [-2] fails below as counted from the end.
  const [day = 1, ...others] = monthlyType?.days ?? [];
  if (others.length > 0) return 'Outlook 日历不支持在一个月的多个日期重复';
  return day < -1 ? 'Outlook 日历不支持从月末倒数的重复' : null;
}

/** Why the server of a series cannot take another rhythm for it; null when it can. */
export function unheldRhythm(before: CalendarEvent, after: CalendarEvent): string | null {
  const isUnheld = before.googleSyncedRecurrenceFingerprint === unheldRuleFingerprint;
  // An edit that leaves the schedule alone passes even when the rule is unheld.
  return isUnheld && before.recurrence && isRescheduled(before, after) ? unheldGoogleRule : null;
}
