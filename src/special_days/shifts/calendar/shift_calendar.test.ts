/*
 * Walks one ShiftCalendarState through no plan, two plans, a choice, a sign-out, a deletion and a
 * day that passes while it is detached. The steps share one calendar and one clock, so each
 * expectation depends on the steps before it.
 */
import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../../host/testing/test_device.ts';
import { startServices } from '../../../app/start/fixtures/start_services.ts';
import { Services } from '../../../app_state/services.ts';
import { DateTime } from '../../../base/time/date_time.ts';
import { signedInUsers } from '../../../cloud/session/fixtures/signed_in_users.ts';
import { userManagerKey } from '../../../cloud/session/user_manager.ts';
import { dayMarkSourcesKey } from '../../../month_grid/cell/day_marks.ts';
import { newShiftPlan } from '../editor/new_shift_plan.ts';
import { arrangeManagerKey } from '../store/arrange_manager.ts';
import { ShiftCalendarState } from './shift_calendar.ts';

test('shows the chosen plan, else the one on the calendar, whose shifts the months mark', async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  await using device = await createTestDevice({ now: DateTime.wall(2027, 1, 31, 9) });
  const users = signedInUsers();
  const services = new Services(await startServices(device)).provide(userManagerKey, users);
  const plans = services.get(arrangeManagerKey);
  const marks = services.get(dayMarkSourcesKey);
  const { today } = device.clock;
  const calendar = new ShiftCalendarState({ services, options: {} });
  const redraw = vi.fn();
  const hide = calendar.attach(redraw);
  expect([calendar.plan, marks.marksOf(today).shift]).toEqual([null, undefined]);

  const first = await plans.addPlan(newShiftPlan(today));
  const second = await plans.addPlan(newShiftPlan(today.addDays(-1)));
  // The first plan stays on the calendar although the second is newer. Its cycle starts today,
  // with 早班.
  expect([calendar.plan?.id, marks.marksOf(today).shift?.name]).toEqual([first.id, '早班']);
  calendar.selectPlan(second.id);
  // The second plan began a day earlier, so today is its second day and has the second kind, 白班.
  expect(calendar.plan && calendar.nameOf(calendar.plan, today)).toBe('2027年1月31日 白班，今天');

  // Another user may sign in, who has other plans.
  await users.signOut();
  expect(calendar.plan?.id).toBe(first.id);
  calendar.selectPlan(second.id);
  // Cleared so that the count below covers the deletion alone, which must redraw once.
  redraw.mockClear();
  await plans.deletePlan(second.id);
  expect([calendar.plan?.id, redraw.mock.calls.length]).toEqual([first.id, 1]);

  calendar.selectDay(today.addDays(5));
  hide();
  // The selection was five days ahead. After 24 hours out of view, attaching again selects the new
  // today.
  device.clock.advance(24 * 3_600_000);
  calendar.attach(redraw);
  expect(calendar.selectedDay).toEqual(today.addDays(1));
});
