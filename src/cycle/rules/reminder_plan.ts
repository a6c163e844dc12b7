import { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import { zonedWallTimeToUtc } from '../../calendar_core/time/zone_conversion.ts';
import type { CycleEstimate } from './cycle_estimate.ts';
import type { CycleReminderState } from './cycle_reminder_state.ts';
import type { CycleSettings } from './cycle_settings.ts';

const idBeginning = 'cycle_private_reminder__';

/** The choices for the reminder that count: those of the rule, once there is one. */
export function currentReminders(state: CycleReminderState, settings: CycleSettings): CycleReminderState {
  if (settings.reminderRuleId === '') return state;
  return state.copyWith({
    reminders: settings.remindersEnabled,
    lead: settings.reminderDays,
    reminderMinutes: settings.reminderMinutes,
  });
}

/** The settings with a new rule for the reminder, which all devices of the account will share. */
export function withReminderRule(settings: CycleSettings, state: CycleReminderState): CycleSettings {
  return settings.copyWith({
    reminderRuleId: crypto.randomUUID(),
    reminderTimezone: settings.reminderTimezone || deviceTimeZone().name,
    remindersEnabled: state.reminders,
    reminderDays: state.lead,
    reminderMinutes: state.reminderMinutes,
  });
}

/**
 * All that the reminder depends on, as a text. Empty when there is none. `reminders` is what `currentReminders` gives.
 */
export function reminderPlanKey(
  { nextStart, earliestStart, latestStart }: CycleEstimate,
  { reminders, lead, reminderMinutes }: CycleReminderState,
  { reminderRuleId, reminderTimezone }: CycleSettings,
): string {
  if (!reminders || !nextStart || !earliestStart || !latestStart) return '';
  const days = [nextStart, earliestStart, latestStart].map(day => day.formatDateKey());
  return [...days, lead, reminderMinutes, reminderRuleId, reminderTimezone].join(':');
}

/** The state with the reminder that belongs to the estimate now. It is the same object when nothing has changed. */
export function withReminderPlan(
  state: CycleReminderState,
  estimate: CycleEstimate,
  settings: CycleSettings,
  now: DateTime,
): CycleReminderState {
  const reminders = currentReminders(state, settings);
  const plan = reminderPlanKey(estimate, reminders, settings);
  if (plan === (state.reminderPlan ?? '')) return state;
  const reminderCycle = estimate.nextStart?.formatDateKey() ?? null;
  const replanned = reminders.copyWith({ reminderPlan: plan, reminderCycle });
  // Earlier versions have set the reminder without a plan.
  const isSet = state.reminderPlan === null && state.reminderCycle === reminderCycle;
  if (plan !== '' && settings.reminderRuleId === '' && isSet && state.reminderScheduledAt) return replanned;
  const trigger = plan === '' ? null : triggerOf(reminders, estimate, settings, now);
  return replanned.copyWith({ reminderScheduledAt: trigger?.instant ?? null });
}

/** The id of the reminder, which holds its time: one that was told already is not told again. */
export function privateReminderId({ reminderCycle, reminderScheduledAt }: CycleReminderState): string | null {
  return reminderScheduledAt === null ? null : `${idBeginning}${reminderCycle}:${reminderScheduledAt}`;
}

/** The id of the reminder for the service. It is the same on all devices of an account, so that it is told once. */
export function cloudReminderId(id: string): string {
  return id.replace(idBeginning, 'cycle:v1:');
}

/**
 * When the reminder rings on a device without a rule. One that comes too late is told at the next time of day, as long
 * as the period may still begin.
 */
export function localReminderTrigger(
  lead: number,
  reminderMinutes: number,
  now: DateTime,
  latestStart: DateTime,
  earliestStart: DateTime,
): DateTime | null {
  const planned = atMinute(earliestStart.addDays(-lead), reminderMinutes);
  if (planned.isAfter(now)) return planned;
  const today = atMinute(now.date, reminderMinutes);
  const next = today.isAfter(now) ? today : today.addDays(1);
  return next.isBefore(latestStart.addDays(1)) ? next : null;
}

function triggerOf(
  { lead, reminderMinutes }: CycleReminderState,
  { earliestStart, latestStart }: CycleEstimate,
  { reminderRuleId, reminderTimezone }: CycleSettings,
  now: DateTime,
): DateTime | null {
  if (!earliestStart || !latestStart) return null;
  if (reminderRuleId === '') {
    return localReminderTrigger(lead, reminderMinutes, now, latestStart, earliestStart);
  }
  return zonedWallTimeToUtc(atMinute(earliestStart.addDays(-lead), reminderMinutes), reminderTimezone);
}

function atMinute({ year, month, day }: DateTime, minutes: number): DateTime {
  return DateTime.wall(year, month, day, 0, minutes);
}
