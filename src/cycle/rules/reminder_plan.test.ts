/*
 * Checks when the reminder rings, first by the local clock alone and then through the stored plan
 * of a shared rule. The estimate expects 13 June, give or take 3 days, hence 10 to 16 June.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { CycleEstimate } from './cycle_estimate.ts';
import { CycleReminderState } from './cycle_reminder_state.ts';
import { CycleSettings } from './cycle_settings.ts';
import { localReminderTrigger, withReminderPlan } from './reminder_plan.ts';

const june = (day: number, hour = 0) => DateTime.wall(2025, 6, day, hour);
const usual = { cycleLength: 28, periodLength: 5 };
const estimate = new CycleEstimate({ ...usual, status: 'estimated', nextStart: june(13), window: 3 });

test.each([
  ['two days before the period may begin', june(1), june(8, 9)],
  ['missed: the same morning', june(9, 8), june(9, 9)],
  ['missed: the next morning', june(9, 9), june(10, 9)],
  ['as long as it may still begin', june(16, 8), june(16, 9)],
  ['not later', june(16, 10), null],
])('%s', (_, now, expected) => {
  // Lead 2 and minute 540 mean 09:00 two days before 10 June, so 8 June. Once that has passed, the
  // next 09:00 counts; after 10:00 on 16 June that would be 17 June, beyond the latest start, so
  // null.
  expect(localReminderTrigger(2, 540, now, june(16), june(10))).toEqual(expected);
});

test('with a rule it rings by the clocks of its zone, and moves only when something else is expected', () => {
  const rule = { remindersEnabled: true, reminderRuleId: 'rule', reminderTimezone: 'America/New_York' };
  const settings = new CycleSettings(rule);
  const planned = withReminderPlan(new CycleReminderState(), estimate, settings, june(1));
  // In June New York is four hours behind UTC, so 09:00 there is 13:00 UTC.
  expect(planned).toMatchObject({
    reminderPlan: '2025-06-13:2025-06-10:2025-06-16:2:540:rule:America/New_York',
    reminderScheduledAt: DateTime.utc(2025, 6, 8, 13).instant,
  });
  // The ringing time has passed by 15 June, but the plan text is unchanged, so the very same
  // object comes back.
  expect(withReminderPlan(planned, estimate, settings, june(15))).toBe(planned);
  const unknown = new CycleEstimate({ ...usual, status: 'variable' });
  expect(withReminderPlan(planned, unknown, settings, june(2))).toMatchObject({
    ...{ reminderPlan: '', reminderScheduledAt: null },
  });
});
