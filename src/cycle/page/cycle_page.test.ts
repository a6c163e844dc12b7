/*
 * Tests the states behind the cycle page and its editors without drawing anything. Before each
 * test a fresh test device is set to two minutes before midnight, real services are started on it
 * and one CyclePageState is attached. The tests then act as a user would: they call the page and
 * form methods, move the device clock by hand, and answer dialogs and toasts through their service
 * objects. Results are read back from the page getters and from the CycleManager, so both what is
 * shown and what is stored are checked.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { formDraftsKey } from '../../form_parts/drafts/form_drafts.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { CyclePeriod } from '../rules/cycle_period.ts';
import { type CycleManager, cycleManagerKey } from '../store/cycle_manager.ts';
import { CyclePageState } from './cycle_page.ts';
import { FeelingsFormState } from './editor/feelings_form.ts';
import { PeriodFormState } from './editor/period_form.ts';

const minute = 60_000;
/**
 * Months after June fall in 2026 and the others in 2027, so day(12, 1) comes 36 days before day(1,
 * 6).
 */
const day = (month: number, number: number) => DateTime.wall(month > 6 ? 2026 : 2027, month, number);

let device: TestDevice;
let services: Services;
let cycles: CycleManager;
let page: CyclePageState;
/**
 * Detaches the page as if it went out of sight; attaching it again stands for coming back.
 */
let hide: () => void;

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  // Two minutes before midnight, so that advancing three minutes is enough to reach 7 January.
  device = await createTestDevice({ now: day(1, 6).with({ hour: 23, minute: 58 }) });
  services = await startServices(device);
  cycles = services.get(cycleManagerKey);
  page = new CyclePageState({ services, initialDate: null });
  hide = page.attach(() => {});
});
afterEach(() => device.dispose());

test('an answer shows at once, and a second press does nothing until it is stored; it can be taken back', async () => {
  expect([page.answer, page.status]).toEqual([null, '尚未记录，点击“是”或“否”保存']);
  const saving = page.answerDay(true);
  // Deliberately not awaited: the first answer is still being stored, so this press must change
  // nothing.
  void page.answerDay(false);
  // The page already shows the given answer while the store has no period yet.
  expect([page.answer, cycles.periods.length]).toEqual([true, 0]);
  // Exactly the delay after which the page admits that storing is slow.
  device.clock.advance(200);
  expect(page.status).toBe('正在保存…');
  await saving;
  expect([page.answer, page.status, cycles.periods.length]).toEqual([
    true,
    '经期第 1 天 · 预计1月10日结束',
    1,
  ]);
  // A note on another day, written after the answer, must survive when the answer is taken back.
  await cycles.saveDayRecord(day(1, 5), { notes: '头疼' });
  services.get(toastCenterKey).toast.value?.action?.run();
  // The toast action returns nothing to wait for, so the outcome is polled.
  await vi.waitFor(() => expect([page.answer, cycles.periods]).toEqual([null, []]));
  expect(cycles.dayRecords).toMatchObject([{ notes: '头疼' }]);
});

test('at midnight the chosen day stays, but who comes back in the morning finds today', () => {
  const shown = () => [page.selectedDay, page.today].map(({ day: number }) => number);
  // From 23:58 this leads to 00:01 on 7 January. The page is in sight, so today moves on while the
  // chosen day stays the 6th.
  device.clock.advance(3 * minute);
  expect(shown()).toEqual([6, 7]);
  page.selectDay(page.today);
  hide();
  device.clock.advance(24 * 60 * minute);
  // Attaching runs the start of the page again, which finds a new day and chooses it.
  hide = page.attach(() => {});
  expect(shown()).toEqual([8, 8]);
  // Even a day picked by hand gives way to today once the page was away overnight.
  page.selectDay(day(1, 2));
  hide();
  device.clock.advance(24 * 60 * minute);
  page.attach(() => {});
  expect(shown()).toEqual([9, 9]);
});

test('a forgotten end is asked for until there is an answer, and only that is written', async () => {
  await cycles.savePeriod(new CyclePeriod({ start: day(12, 1) }));
  // The proposal makes the period five days long, counting both 1 and 5 December.
  expect(page.endQuestion?.proposedEnd).toEqual(day(12, 5));
  page.putOffEnd();
  // Putting off hides the question and leaves the stored end empty.
  expect([page.endQuestion, cycles.periods[0]?.end]).toEqual([null, null]);
  // The change of day brings the question back, although the page stayed in sight.
  device.clock.advance(3 * minute);
  expect(page.endQuestion, 'on the next day').not.toBeNull();
  page.putOffEnd();
  // This time it is leaving the page, not a new day, that makes it ask again.
  hide();
  page.attach(() => {});
  const question = page.endQuestion;
  if (!question) throw new Error('It was not asked again');
  await page.confirmEnd(question);
  expect([page.endQuestion, cycles.periods[0]?.end]).toEqual([null, day(12, 5)]);
  // The day is out of sight, in another month.
  services.get(toastCenterKey).toast.value?.action?.run();
  // The page was showing January, so the toast offered to go to the December day; running its
  // action chooses that day.
  expect(page.selectedDay).toEqual(day(12, 5));
});

test('another day for a forgotten end is stored as the form shows it, also when nothing was touched', async () => {
  await cycles.savePeriod(new CyclePeriod({ start: day(12, 1) }));
  const { period, proposedEnd } = page.endQuestion ?? expect.fail();
  // The fourth argument fills in the proposed end. It does not count as unsaved text, yet saving
  // stores it.
  const form = new PeriodFormState(services, period.start, period, proposedEnd);
  expect([form.fields.end, form.hasUnsavedText]).toEqual([day(12, 5), false]);
  expect([await form.save(), cycles.periods[0]?.end]).toEqual([true, day(12, 5)]);
});

test('a form and a question belong to the account that was open, and nothing goes to another one', async () => {
  await cycles.saveDayRecord(page.today, { notes: '头疼' });
  const form = new FeelingsFormState(services, page.today, page.dayRecord);
  form.change({ notes: '头很疼' });
  const presenter = services.get(presenterKey);
  // Not awaited, because the question has to stay open while the account changes.
  const deleting = page.clearDayRecord(page.dayRecord ?? expect.fail());
  cycles.openAccount(7);
  await cycles.whenLoaded();
  await cycles.saveDayRecord(page.today, { notes: '很好' });
  const [content] = presenter.layers.filter(({ open }) => open).map(layer => layer.content);
  // The user agrees, but the question was asked for the former account, so nothing may be deleted.
  if (content?.kind === 'confirm') content.answer(true);
  await deleting;
  expect(services.get(toastCenterKey).toast.value?.text).toBe('账号已切换，请重新确认');
  expect([form.isOutOfSight, form.hasUnsavedText, await form.save(), form.errorText]).toEqual([
    ...[true, false, false],
    '账号已切换，请关闭编辑器后重新打开',
  ]);
  expect(page.dayRecord?.notes).toBe('很好');

  // Back where the form was opened, its text is still there and can be saved.
  cycles.openAccount(null);
  await cycles.whenLoaded();
  expect([page.dayRecord?.notes, await form.save(), page.dayRecord?.notes]).toEqual(['头疼', true, '头很疼']);
});

test('when nothing can be expected the page says why', async () => {
  expect(page.missingEstimate).toBe('记录最近一次后，可查看下次预计。');
  // The starts are 30 December, 5 December, 21 October and 26 September. The gaps between them are
  // 25, 45 and 25 days, too uneven for an estimate.
  for (const days of [0, 25, 70, 95]) {
    const start = day(12, 30).addDays(-days);
    await cycles.savePeriod(new CyclePeriod({ start, end: start.addDays(4) }));
  }
  expect(page.missingEstimate).toBe('近期周期波动较大，暂不预计。');
});

test('notes are kept nowhere but in the form, which asks before it closes', async () => {
  const presenter = services.get(presenterKey);
  const answer = (confirmed: boolean) => {
    // Takes the topmost dialog that is still open, as closed layers can remain in the list.
    const content = presenter.layers.findLast(({ open }) => open)?.content;
    if (content?.kind === 'confirm') content.answer(confirmed);
  };
  const form = new FeelingsFormState(services, page.today, null);
  expect(await form.mayClose()).toBe(true);
  form.change({ notes: '头疼' });
  form.toggleSymptom('headache');
  // Waits for pending draft writes; otherwise the check below could pass merely because nothing
  // had been written yet.
  await services.get(formDraftsKey).finishWrites();
  expect(device.preferences.has('formDrafts')).toBe(false);
  const leaving = form.mayClose();
  // The question must already be open here, as mayClose was called without waiting. Refusing keeps
  // the form open.
  answer(false);
  expect(await leaving).toBe(false);

  // A change from another device, while the form is open.
  await cycles.saveDayRecord(page.today, { painLevel: 2, symptoms: ['bloating'], notes: '吃了药' });
  // One character more than the limit of 2000.
  form.change({ notes: '疼'.repeat(2001) });
  expect([await form.save(), form.errorText]).toEqual([false, '备注最多 2000 字']);
  form.change({ notes: '头疼' });
  expect([await form.save(), await form.mayClose()]).toEqual([true, true]);
  const symptoms = ['bloating', 'headache'];
  // Saving merges: the stored note comes first and the one from the form follows on a new line,
  // the symptoms of both are kept, and the pain level, which the form never touched, stays 2.
  expect(page.dayRecord).toMatchObject({ notes: '吃了药\n头疼', symptoms, painLevel: 2 });
});

test('a period before another one needs an end', async () => {
  await cycles.savePeriod(new CyclePeriod({ start: day(1, 4) }));
  // 7 December lies before the stored period of 4 January, so a missing end cannot be taken as
  // still going on.
  const form = new PeriodFormState(services, day(12, 7), null);
  expect([await form.save(), form.errorText]).toEqual([
    false,
    '请选择这次经期的结束日期，后面已有其他经期记录',
  ]);
  form.change({ end: day(12, 11) });
  // The entries are evaluated in order, so the error is read after the change and before saving:
  // choosing an end already clears it.
  expect([form.errorText, await form.save(), cycles.periods.length]).toEqual([null, true, 2]);

  // The form holds a period that is deleted while it is open. The first save fails, and the second
  // adds it anew, which brings the count from one back to two.
  const latest = new PeriodFormState(services, day(1, 4), cycles.periods[0] ?? null);
  await cycles.deletePeriod(cycles.periods[0]?.uuid ?? '');
  // The deleted period is offered as a new one.
  expect([await latest.save(), await latest.save(), cycles.periods.length]).toEqual([false, true, 2]);
});
