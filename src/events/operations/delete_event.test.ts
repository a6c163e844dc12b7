/*
 * Deletes events through started services, answers the dialogs as a user would, and compares the
 * days that the agenda still shows in March 2027. The clock stands at eight on 1 March, an hour
 * before the first event. Device and services are shared variables, set before each test. A test
 * that reopens the device must assign both again, since the helpers look services up at the time
 * of the call.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { findZone } from '../../calendar_core/time/zone_database.ts';
import { answerChoice } from '../../ui_common/dialogs/fixtures/answer_choice.ts';
import { answerConfirm } from '../../ui_common/dialogs/fixtures/answer_confirm.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { subscriptionAccountId } from '../calendars/built_in_calendars.ts';
import { calendarAccountManagerKey } from '../calendars/calendar_account_manager.ts';
import { CalendarCategory } from '../calendars/calendar_category.ts';
import { CalendarEvent } from '../model/calendar_event.ts';
import { agendaItemsKey } from '../range/agenda_items.ts';
import { eventManagerKey } from '../store/event_manager.ts';
import { deleteEventWithScope } from './delete_event.ts';
import { moveOccurrenceWithScope } from './move_occurrence.ts';
import { moveToCategory } from './move_to_category.ts';

let device: TestDevice;
let services: Services;
const march = (day: number, hour = 0) => DateTime.wall(2027, 3, day, hour);
const times = { start: march(1, 9), end: march(1, 10) };
/**
 * Covers 1 to 5 March; the expected lists of days below count from this.
 */
const run = new CalendarEvent({
  ...{ id: 'run', title: '跑步', ...times },
  recurrence: new RecurrenceRule({ frequency: 'daily', count: 5 }),
});

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice({ now: march(1, 8) });
  services = await startServices(device);
});
// Reads the variable only when the test is over, so a device that was reopened meanwhile is the
// one disposed of.
afterEach(() => device.dispose());

const events = () => services.get(eventManagerKey);
const toast = () => services.get(toastCenterKey).overlayToast.value?.text;
const entries = () => services.get(agendaItemsKey).viewEntriesOfRange(march(1), march(31));
const shownDays = () => entries().map(({ start }) => start.day);

/**
 * The deletion is started but not awaited, because it stays pending until its dialogs are
 * answered. Leave the row out where no scope is asked for. Null turns away from the choice of
 * scope, after which no confirmation follows and the question is empty.
 */
async function remove(id: string, { row, confirmed }: { row?: number | null; confirmed?: boolean } = {}) {
  const presenter = services.get(presenterKey);
  const deleted = deleteEventWithScope(services, id);
  if (row !== undefined) await answerChoice(presenter, row);
  const question = row === null ? '' : await answerConfirm(presenter, confirmed);
  return { isDeleted: await deleted, question };
}

// Row 0 is this day alone, row 1 this and all later days, row 2 the whole series. The bare id
// "run" stands for the first day, from which "this and later" is already everything, so row 1 asks
// about the whole series there.
test.each<[id: string, row: number | null, confirmed: boolean, question: string, left: number[]]>([
  ['run__2027-03-03', 0, true, '确认删除: 确定删除当前日程「跑步」吗？', [1, 2, 4, 5]],
  ['run', 0, true, '确认删除: 确定删除当前日程「跑步」吗？', [2, 3, 4, 5]],
  ['run__2027-03-03', 1, true, '确认删除: 确定删除当前及以后所有日程「跑步」吗？此操作不可撤销。', [1, 2]],
  ['run', 1, true, '确认删除: 确定删除整个系列「跑步」吗？此操作不可撤销。', []],
  ['run__2027-03-03', 2, true, '确认删除: 确定删除整个系列「跑步」吗？此操作不可撤销。', []],
  ['run__2027-03-03', 2, false, '确认删除: 确定删除整个系列「跑步」吗？此操作不可撤销。', [1, 2, 3, 4, 5]],
  ['run__2027-03-03', null, true, '', [1, 2, 3, 4, 5]],
])('of a series, %s with answer %s and %s', async (id, row, confirmed, question, left) => {
  await events().addEvent(run);
  expect(await remove(id, { row, confirmed })).toEqual({ isDeleted: left.length < 5, question });
  expect(shownDays()).toEqual(left);
  // Reopening shows that the deletion was stored, and not only taken out of memory.
  device = await device.reopen();
  services = await startServices(device);
  expect(shownDays()).toEqual(left);
});

// Cutting from 3 March shortens the series to two days, and the choice of scope must describe that
// remainder, not the five days of the original rule.
test('the question names the days of what was cut', async () => {
  await events().addEvent(run);
  await remove('run__2027-03-03', { row: 1 });
  const asked = deleteEventWithScope(services, 'run');
  expect(await answerChoice(services.get(presenterKey), null)).toBe('每天，3月1日至3月2日');
  await asked;
});

// 1 March is shown on the 6th, yet it still counts as the day it had in the series. Cutting from
// the 2nd therefore spares it, although it now lies later than the cut.
test('a day that was moved alone stays when only later ones go', async () => {
  await events().addEvent(run);
  const [first] = entries();
  if (!first) throw new Error('Nothing there');
  const moved = moveOccurrenceWithScope(services, first, { start: march(6, 9) });
  await answerChoice(services.get(presenterKey), 0);
  await moved;
  await remove('run__2027-03-02', { row: 1 });
  expect(shownDays()).toEqual([6]);
});

// Eight in the evening in New York is nine the next morning in Shanghai, and eight once summer
// time begins on 14 March. The third call is thus 15 March in its series but 16 March on the
// device; looking for the 16th in the series would find nothing.
test('a day is found by the clock of its series, on whichever day the device shows it', async () => {
  const timeZone = findZone('Asia/Shanghai');
  device = await createTestDevice({ now: march(1, 8), ...(timeZone && { timeZone }) });
  services = await startServices(device);
  const call = { id: 'call', start: march(1, 20), end: march(1, 21), startTimezone: 'America/New_York' };
  await events().addEvent(
    new CalendarEvent({ ...call, recurrence: new RecurrenceRule({ frequency: 'weekly', count: 4 }) }),
  );
  const shownTimes = () => entries().map(({ start }) => `${start.day} ${start.hour}`);
  expect(shownTimes()).toEqual(['2 9', '9 9', '16 8', '23 8']);
  await remove(entries()[2]?.id ?? '', { row: 0 });
  expect(shownTimes()).toEqual(['2 9', '9 9', '23 8']);
});

// Both halves change the event while a question is open, so the deletion has to judge what is
// stored by then. First a single event becomes a series: the user agreed to lose one event, so
// only 1 March goes.
test('what has changed while the user was asked is not deleted by mistake', async () => {
  const presenter = services.get(presenterKey);
  await events().addEvent(new CalendarEvent({ id: 'call', title: '电话', ...times }));
  const single = deleteEventWithScope(services, 'call');
  await events().saveEvent('call', event => event.copyWith({ recurrence: run.recurrence }));
  expect(await answerConfirm(presenter)).toBe('删除日程: 确定删除日程「电话」吗？此操作不可撤销。');
  await single;
  expect(shownDays()).toEqual([2, 3, 4, 5]);

  // Now the series becomes a single event between the choice and the confirmation. The id with 4
  // March no longer names a day of it, so nothing is deleted and the user is told.
  const day = deleteEventWithScope(services, 'call__2027-03-04');
  await answerChoice(presenter, 0);
  await events().saveEvent('call', event => event.copyWith({ recurrence: null, exDates: null }));
  await answerConfirm(presenter);
  expect([await day, toast(), shownDays()]).toEqual([false, '这个日程已被删除', [1]]);
});

// The refusal comes before any question. That is why the deletion can be awaited directly here,
// and why no dialog layer may be left.
test('a read-only calendar keeps its events, and says so', async () => {
  const shut = { id: 'shut', name: '订阅', accountId: subscriptionAccountId, isWritable: false };
  await services.get(calendarAccountManagerKey).addCategory(new CalendarCategory(shut));
  await events().addEvent(run.copyWith({ categoryId: 'shut' }));
  expect([await deleteEventWithScope(services, 'run'), toast()]).toEqual([false, '只读日历不支持删除']);
  expect(services.get(presenterKey).layers).toEqual([]);
});

// The nodes at 7 and 9 days give two milestones beside the first day, hence three entries. Despite
// the yearly rule no scope is asked for, as the anniversary is not shown annually; both removals
// therefore pass no row.
test('a milestone goes alone; an anniversary that shows only its first day goes as a whole', async () => {
  const anniversary = { version: 2, annual: false, enabled: true, nodes: [{ days: 7 }, { days: 9 }] };
  const specialData = new SpecialDateData({ type: 'anniversary', anniversary });
  const recurrence = new RecurrenceRule({ frequency: 'yearly' });
  await events().addEvent(
    new CalendarEvent({ id: 'met', title: '相识', start: march(1), allDay: true, recurrence, specialData }),
  );
  const [first, , milestone] = entries();
  expect(shownDays()).toHaveLength(3);
  expect((await remove(milestone?.id ?? '')).question).toContain('删除天数纪念');
  expect(shownDays()).toHaveLength(2);
  expect((await remove(first?.id ?? '')).isDeleted).toBe(true);
  expect(events().events).toEqual([]);
});

// The id of one day is enough to move the whole series. The day moved from the 2nd to the 20th has
// to follow into the new calendar and keep its date.
test('a series goes into another calendar with the days that were changed alone', async () => {
  await events().addEvent(run.copyWith({ categoryId: 'default_category_personal' }));
  const second = entries()[1];
  if (!second) throw new Error('Nothing there');
  const moved = moveOccurrenceWithScope(services, second, { start: march(20, 9) });
  await answerChoice(services.get(presenterKey), 0);
  await moved;
  expect(await moveToCategory(services, 'run__2027-03-03', 'default_category_work')).toBe(true);
  expect(new Set(entries().map(({ categoryId }) => categoryId))).toEqual(new Set(['default_category_work']));
  expect(shownDays()).toEqual([1, 3, 4, 5, 20]);
});
