/*
 * Checks the form of a shift plan together with the plan store, applyDayShift and the toasts.
 * Before each test a new device and new services are made, with the clock at 9:00 on 31 August
 * 2025. Forms are changed and saved, and the outcome is read back from the store. Several tests
 * change the stored plan while a form is open, which shows how both changes are merged. Others
 * open a second form on the same services to find what the first one left unsaved.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../../host/testing/test_device.ts';
import { startServices } from '../../../app/start/fixtures/start_services.ts';
import type { Services } from '../../../app_state/services.ts';
import { ClockTime } from '../../../base/time/clock_time.ts';
import { DateTime } from '../../../base/time/date_time.ts';
import { goOn } from '../../../form_parts/drafts/fixtures/go_on.ts';
import { toastCenterKey } from '../../../ui_common/feedback/toast_center.ts';
import { applyDayShift } from '../day/apply_day_shift.ts';
import { ShiftKind } from '../plan/shift_kind.ts';
import { type ArrangeManager, arrangeManagerKey } from '../store/arrange_manager.ts';
import { ShiftPlanFormState } from './shift_plan_editor.ts';

let device: TestDevice;
let services: Services;
let plans: ArrangeManager;

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice({ now: DateTime.wall(2025, 8, 31, 9) });
  services = await startServices(device);
  plans = services.get(arrangeManagerKey);
});
afterEach(() => device.dispose());

function openEditor(planId?: number): ShiftPlanFormState {
  return new ShiftPlanFormState(services, planId);
}

/** Saves the proposed plan, and gives its id. */
async function addPlan(): Promise<number> {
  await openEditor().save();
  // The first of the list is the plan just saved, because each test calls this once, while its
  // store is still empty.
  return plans.plans[0]?.id ?? 0;
}

const september = (day: number) => DateTime.wall(2025, 9, day);
/**
 * Writes each kind as its name and its place, so 白班0 is a kind that takes no turns.
 */
const cycleIn = (form: ShiftPlanFormState) =>
  form.plan.workList.map(({ name, index }) => `${name}${index}`).join(' ');
/**
 * Notices about days and ranges arrive as overlay toasts, while the outcome of saving arrives as
 * an ordinary toast, read below.
 */
const message = () => services.get(toastCenterKey).overlayToast.value?.text;
const toast = () => services.get(toastCenterKey).toast.value?.text;

test('a plan is proposed for half a year, and shown on the calendar when it is the first', async () => {
  expect(await openEditor().save()).toBe(true);
  // 31 February does not exist, so the end is cut to the 28th.
  expect(plans.plans).toMatchObject([{ name: '我的排班', end: DateTime.wall(2026, 2, 28) }]);
  expect(plans.shiftOnActivePlan(device.clock.today)?.name).toBe('早班');
});

test('the cycle follows the order of the list', () => {
  const form = openEditor();
  const kindNamed = (name: string) =>
    form.plan.workList.find(kind => kind.name === name) ?? new ShiftKind({});
  expect(cycleIn(form)).toBe('早班1 白班2 夜班3 休息4 跳过0');
  // 白班 keeps its row but loses its place, and those behind it move up: 夜班 from 3 to 2, 休息 from 4
  // to 3.
  form.setInCycle(kindNamed('白班'), false);
  expect(cycleIn(form)).toBe('早班1 白班0 夜班2 休息3 跳过0');
  form.setInCycle(kindNamed('白班'), true);
  form.setInCycle(kindNamed('跳过'), true);
  // Moves the fifth row to the top, and all places are counted again from there.
  form.moveKind(4, 0);
  expect(cycleIn(form)).toBe('跳过1 早班2 白班3 夜班4 休息5');
  form.deleteKind(5);
  form.addKind(new ShiftKind({ name: '加班' }));
  // The index 0 given here is not taken over: 晨班 is still first in the cycle. The added 加班 stands
  // last and takes no turns.
  form.changeKind(kindNamed('早班').copyWith({ name: '晨班', index: 0 }));
  expect(cycleIn(form)).toBe('晨班1 白班2 夜班3 休息4 加班0');
});

test('days chosen by hand go with their kind, or when the plan no longer reaches them', async () => {
  const id = await addPlan();
  // These are 早班 with id 1 and 白班 with id 2.
  const [early = null, day = null] = plans.findPlan(id)?.workList ?? [];
  await applyDayShift(services, id, september(10), early);
  await applyDayShift(services, id, september(20), early);
  await applyDayShift(services, id, september(12), day);
  expect(toast()).toBe('已设为「白班」');
  // The action of the toast takes back the change of 12 September. Its end is not awaited, so the
  // store is polled until only the other two days are left.
  services.get(toastCenterKey).toast.value?.action?.run();
  await expect
    .poll(() => [...(plans.findPlan(id)?.dateWorkMap.keys() ?? [])])
    .toEqual(['20250910', '20250920']);
  await applyDayShift(services, id, september(12), day);

  const form = openEditor(id);
  // A second kind that says the same takes the days of the deleted one.
  if (early) form.addKind(early);
  form.deleteKind(1);
  // No other kind equals 白班, so 12 September goes with it. The 10th and 20th have passed to the
  // copy of 早班.
  form.deleteKind(2);
  // Both remaining days lie after the new end, hence the 2 in the message.
  form.setRange({ end: september(1) });
  expect(message()).toBe('已清理 2 个范围外的自定义排班日期');
  // With the later end the 10th is in the saved plan again, although the shorter range had cleared
  // it. The 20th is still outside.
  form.setRange({ end: september(15) });
  expect(form.acceptsCustomDay(september(16))).toBe(false);
  expect(message()).toBe('自定义日期需在日期范围内');
  await form.save();
  expect(plans.findPlan(id)?.dateWorkMap.size).toBe(1);
  expect(plans.findPlan(id)?.dayEntry(september(10))).toMatchObject({ name: '早班', adjusted: true });

  // Null removes the entry, so the map is empty again.
  await applyDayShift(services, id, september(10), null);
  expect([toast(), plans.findPlan(id)?.dateWorkMap.size]).toEqual(['已恢复循环排班', 0]);
});

test('a plan without a name, or that ends before it starts, is refused', async () => {
  const form = openEditor();
  // A name of spaces counts as empty, and the spaces around 轮班 below are cut off when it is saved.
  form.setName(' ');
  await form.save();
  expect(toast()).toBe('排班名称不能为空');
  form.setName(' 轮班 ');
  // The plan starts on 31 August, so it would end a day before its start. Such a range accepts no
  // day, not even today.
  form.setRange({ end: DateTime.wall(2025, 8, 30) });
  expect(form.acceptsCustomDay(device.clock.today)).toBe(false);
  await form.save();
  expect([toast(), plans.plans.length]).toEqual(['结束日期不能早于开始日期', 0]);
  // An end on the day of the start is allowed and gives a plan of one day.
  form.setRange({ end: DateTime.wall(2025, 8, 31) });
  await form.save();
  expect(plans.activePlan?.name).toBe('轮班');
});

test('saving changes only what was changed in the form, once', async () => {
  const id = await addPlan();
  const [early = null] = plans.findPlan(id)?.workList ?? [];
  const form = openEditor(id);
  // This change and the next reach the store after the form was opened. The form touches neither,
  // so its save must leave both as they are.
  await plans.updatePlan(id, plan => plan.copyWith({ enable: false }));
  await applyDayShift(services, id, september(10), early);
  form.setName('轮班');
  form.setCustomDay('20250911', 2);
  // Of two saves at once only the first counts, and a further one after it gives false as well.
  expect(await Promise.all([form.save(), form.save()])).toEqual([true, false]);
  expect(await form.save()).toBe(false);
  const dateWorkMap = new Map([
    ['20250910', 1],
    ['20250911', 2],
  ]);
  expect(plans.findPlan(id)).toMatchObject({ name: '轮班', enable: false, dateWorkMap });

  const other = openEditor(id);
  other.deleteKind(1);
  await applyDayShift(services, id, september(12), early);
  // Without 早班 three kinds take turns. 10 September is ten days after the start, and 10 % 3 is 1,
  // which gives the second kind, 夜班. Its entry by hand went with the deleted kind.
  await other.save();
  // A day that was given a deleted kind meanwhile keeps it, though that takes no turns any more.
  expect([10, 11, 12].map(day => plans.findPlan(id)?.dayEntry(september(day)))).toMatchObject([
    { name: '夜班', adjusted: false },
    { name: '白班', adjusted: true },
    { name: '早班', adjusted: true },
  ]);
});

test('what was left in the form of a plan stands among what has changed there since', async () => {
  const id = await addPlan();
  // This form is left without saving. goOn takes the change up again in a new form below.
  openEditor(id).setCustomDay('20250911', 2);
  await plans.updatePlan(id, plan =>
    plan.copyWith({
      end: DateTime.wall(2026, 12, 31),
      workList: plan.workList.map(kind =>
        kind.id === 1 ? kind.copyWith({ start: new ClockTime(6, 0) }) : kind,
      ),
    }),
  );
  const form = goOn(openEditor(id));
  // The end comes from the store and the day from what was left in the form, and the merged plan
  // must hold both.
  const isMerged = { end: DateTime.wall(2026, 12, 31), dateWorkMap: new Map([['20250911', 2]]) };
  expect(form.plan).toMatchObject(isMerged);
  expect(form.plan.workList[0]?.start?.hour).toBe(6);
  await form.save();
  expect(plans.findPlan(id)).toMatchObject(isMerged);

  // The plan gets a later end, and a day beyond the old one, while the form is open.
  const other = openEditor(id);
  other.setName('轮班');
  await plans.updatePlan(id, plan =>
    plan.copyWith({ end: DateTime.wall(2027, 3, 31), dateWorkMap: new Map([['20270110', 2]]) }),
  );
  // The form changed only the name, so the new map is kept as it stands. 10 January 2027 lies
  // beyond the end the form was opened with, and must not be cleared for that.
  await other.save();
  expect(plans.findPlan(id)?.dateWorkMap).toEqual(new Map([['20270110', 2]]));
});

test('a plan that was deleted meanwhile can be saved as a new one', async () => {
  const id = await addPlan();
  const form = openEditor(id);
  form.setName('轮班');
  await plans.deletePlan(id);
  // The first save finds the plan gone, stores nothing and tells the user. Only the second creates
  // it again.
  await form.save();
  expect([toast(), plans.plans.length]).toEqual(['这个排班已被删除，再次保存会重新创建', 0]);
  await form.save();
  expect(plans.activePlan?.name).toBe('轮班');

  // The plan created again does not answer to the old id, so this change finds no plan and the
  // failure is told.
  await applyDayShift(services, id, september(10), null);
  expect(toast()).toBe('保存失败，请在主窗口中编辑排班');
});

test('what was not saved is offered when the form is opened again, until it is given up', () => {
  openEditor().setCustomDay('20250910', 2);
  const again = openEditor();
  // What was left is only offered at first: the days of the new form stay empty until goOn accepts
  // it.
  expect([again.left?.offered, again.customDays]).toEqual(['我的排班', []]);
  expect(goOn(again)).toMatchObject({ hasUnsavedText: true, customDays: [['20250910', 2]] });
  // Gives up what was left, so the next form has nothing to offer.
  again.clear();
  expect(openEditor().left?.offered).toBeNull();
});
