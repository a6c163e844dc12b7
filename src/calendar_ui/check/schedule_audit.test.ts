import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { CalendarAccountType } from '../../app_state/enumerations.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { courseCategoryId } from '../../courses/lessons_of_days/lesson_item.ts';
import { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { type AuditRangePreset, computeAuditRange, isAuditRangeAllowed } from './audit_range.ts';
import { deviceEventDeleterKey } from './delete_on_device.ts';
import { ScheduleAuditState } from './schedule_audit.ts';

let device: TestDevice;
let services: Services;
const day = (date: number, hour = 0, minute = 0) => DateTime.wall(2027, 1, date, hour, minute);
const daily = new RecurrenceRule({ frequency: 'daily' });

/** The same daily meeting in two calendars, from Monday 4 January 2027 on. */
const meetings = ['work', 'personal'].map(
  name =>
    new CalendarEvent({
      ...{ id: name, title: '晨会', start: day(4, 9), end: day(4, 9, 30), recurrence: daily },
      categoryId: `default_category_${name}`,
    }),
);

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice({ now: day(6, 10) });
  services = await startServices(device);
});
afterEach(() => device.dispose());

const events = () => services.get(eventManagerKey);
const toast = () => {
  const { toast: message, overlayToast } = services.get(toastCenterKey);
  return (overlayToast.value ?? message.value)?.text;
};
const checked = (audit: ScheduleAuditState) => expect.poll(() => audit.isAnalyzing).toBe(false);

async function openCheck(preset: AuditRangePreset = 'thisWeek'): Promise<ScheduleAuditState> {
  const audit = new ScheduleAuditState({ services });
  audit.attach(() => {});
  audit.selectPreset(preset);
  await checked(audit);
  return audit;
}

/** The days on which the calendar shows something, once for each copy. */
function shownDays(): readonly number[] {
  return services
    .get(agendaItemsKey)
    .viewEntriesOfRange(day(1), day(12))
    .flatMap(({ start, title }) => (title === '晨会' ? start.day : []));
}

test('of two series only the days of the range go, and one of each stays', async () => {
  await events().addEventList(meetings);
  const audit = await openCheck();
  expect(audit.selectedInstances).toHaveLength(7);
  const asked = vi.fn(async () => 'delete' as const);
  await audit.deleteSelectedDuplicates(asked);
  expect(asked).toHaveBeenCalledWith(
    expect.objectContaining({ total: 7, instancesFromSeries: 7, seriesCount: 1 }),
  );
  expect(toast()).toBe('已删除 7 个重复日程');
  device = await device.reopen();
  services = await startServices(device);
  expect(shownDays()).toEqual([4, 5, 6, 7, 8, 9, 10, 11, 11, 12, 12]);
});

test('the last copy stays, whatever has happened to the others since the check', async () => {
  await events().addEventList(meetings);
  const audit = await openCheck();
  const [chosen] = audit.selectedInstances;
  await audit.deleteSelectedDuplicates(async () => {
    const kept = meetings.find(({ id }) => id !== chosen?.event.id);
    await events().deleteEvent(kept?.id ?? '');
    return 'delete';
  });
  expect([toast(), shownDays()]).toEqual(['没有日程被删除，请刷新后重试', [4, 5, 6, 7, 8, 9, 10, 11, 12]]);
});

test('a change runs the check again: what was confirmed before it is asked anew, what was ignored stays so', async () => {
  const [lunch, call] = ['午饭', '电话'].map(
    (title, place) => new CalendarEvent({ title, start: day(6, 12, 30 * place), end: day(6, 13, 30) }),
  );
  if (!lunch || !call) throw new Error('Nothing there');
  await events().addEventList([...meetings, lunch, call]);
  const audit = await openCheck();
  const change = async (changes: Parameters<CalendarEvent['copyWith']>[0]) => {
    await events().saveEvent(call.id, event => event.copyWith(changes));
    device.clock.advance(300);
    await checked(audit);
  };
  const [clash] = audit.visibleConflicts;
  if (!clash) throw new Error('No clash');
  audit.ignoreConflictGroup(clash);
  await audit.deleteSelectedDuplicates(async () => {
    await change({ title: '打电话' });
    return 'delete';
  });
  expect([toast(), shownDays().length, audit.visibleConflicts]).toEqual([
    '日程数据已变化，请重新确认',
    18,
    [],
  ]);
  await change({ start: day(6, 12, 45) });
  expect(audit.visibleConflicts).toHaveLength(1);
});

test('an exam clashes with the lessons that it overlaps, and the check opens there', async () => {
  const lesson = (id: string, hour: number) =>
    new CalendarEvent({
      id,
      title: id,
      start: day(6, hour),
      end: day(6, hour + 1),
      categoryId: courseCategoryId,
    });
  const lessons = [lesson('数学', 9), lesson('英语', 10), lesson('体育', 15)];
  services.get(agendaItemsKey).addSource({ itemsBetween: () => lessons });
  await events().addEvent(new CalendarEvent({ title: '考试', start: day(6, 9, 30), end: day(6, 11) }));
  const audit = await openCheck();
  const titles = audit.visibleConflicts.map(({ instances }) => instances.map(({ entry }) => entry.title));
  expect([titles, audit.tabs.index.value]).toEqual([[['数学', '考试', '英语']], 1]);
});

test('until all events are read, nothing is said to be fine', async () => {
  vi.spyOn(events(), 'whenLoaded').mockReturnValueOnce(new Promise(() => {}));
  const audit = new ScheduleAuditState({ services });
  audit.attach(() => {});
  await new Promise(resolve => setTimeout(resolve));
  expect([audit.result, audit.isAnalyzing]).toEqual([null, true]);

  vi.spyOn(console, 'error').mockReturnValue();
  vi.spyOn(events(), 'whenLoaded').mockRejectedValueOnce(new Error('disk'));
  audit.recheck();
  await checked(audit);
  expect([audit.result, audit.errorText]).toEqual([null, '检查失败，请稍后重试']);
});

test('本周 is the new week after midnight on Sunday; days that were picked stay', async () => {
  const audit = await openCheck();
  const firstDay = () => audit.range.start.formatDateKey();
  const passDays = (days: number) => device.clock.advance(days * 24 * 60 * 60 * 1000);
  passDays(5);
  expect(firstDay()).toBe('2027-01-11');
  audit.selectCustomRange({ start: day(3), end: day(4) });
  passDays(7);
  expect(firstDay()).toBe('2027-01-03');
  await checked(audit);
});

const alone = '此来源暂不支持安全批量删除，请点击日程单独管理';
const aloneOnDays = '此来源暂不支持批量删除循环实例，请点击日程单独管理';

test.each<[type: CalendarAccountType, remoteId: string, single: string | null, series: string | null]>([
  ['local', '', null, null],
  ['caldav', 'a.ics', null, null],
  ['caldav', 'a.ics#cvcal-component=2', alone, alone],
  ['exchange', 'a', alone, alone],
  ['google', 'a', alone, alone],
  ['outlook', 'a', null, aloneOnDays],
  ['subscription', 'a', alone, alone],
  ['system', 'a', null, null],
  ['system', ' ', null, aloneOnDays],
])('copies in a calendar of %s "%s": %s, %s', async (type, remoteId, single, series) => {
  const calendars = services.get(calendarAccountManagerKey);
  const { id: accountId } = new CalendarAccount({ type, displayName: type });
  await calendars.addAccount(new CalendarAccount({ id: accountId, type, displayName: type }));
  await calendars.addCategory(new CalendarCategory({ id: 'outside', name: '外部', accountId }));
  const copies = [null, daily].flatMap((recurrence, place) => {
    const fields = { title: `${place}`, start: day(6, place), recurrence };
    return [new CalendarEvent(fields), new CalendarEvent({ ...fields, remoteId, categoryId: 'outside' })];
  });
  await events().addEventList(copies);
  const audit = await openCheck();
  const reasons = audit.duplicateGroups.map(
    group => group.series.find(({ instances: [{ accountName }] }) => accountName === type)?.instances[0],
  );
  expect(reasons.map(instance => instance?.blockReason)).toEqual([single, series]);
});

test('what the device refuses to delete stays here too', async () => {
  const calendars = services.get(calendarAccountManagerKey);
  const account = new CalendarAccount({ type: 'system', displayName: '手机' });
  await calendars.addAccount(account);
  await calendars.addCategory(new CalendarCategory({ id: 'phone', name: '手机', accountId: account.id }));
  services.provide(deviceEventDeleterKey, { deleteEventInstance: async ({ start }) => start.day !== 7 });
  await events().addEventList(
    meetings.map(event => event.copyWith({ categoryId: 'phone', remoteId: `device ${event.id}` })),
  );
  const audit = await openCheck();
  await audit.deleteSelectedDuplicates(async () => 'delete');
  expect([toast(), shownDays()]).toEqual([
    '已删除 6 个，另有 1 个未处理',
    [4, 5, 6, 7, 7, 8, 9, 10, 11, 11, 12, 12],
  ]);
});

test.each<[preset: AuditRangePreset, today: string, start: string, end: string]>([
  ['thisWeek', '2027-01-03', '2026-12-28', '2027-01-03'],
  ['thisWeek', '2027-01-04', '2027-01-04', '2027-01-10'],
  ['nextWeek', '2027-01-03', '2027-01-04', '2027-01-10'],
  ['thisMonth', '2028-02-10', '2028-02-01', '2028-02-29'],
  ['nextMonth', '2027-12-31', '2028-01-01', '2028-01-31'],
  ['future30Days', '2027-01-06', '2027-01-06', '2027-02-04'],
])('%s on %s lasts from %s to %s', (preset, today, start, end) => {
  const range = computeAuditRange(preset, DateTime.parse(today) ?? day(1));
  expect([range.start.formatDateKey(), range.end.formatDateKey()]).toEqual([start, end]);
});

test('a range has at most 366 days', () => {
  const start = DateTime.wall(2025);
  const isAllowed = (end: DateTime) => isAuditRangeAllowed({ start, end });
  expect([DateTime.wall(2026), DateTime.wall(2026, 1, 2), start, DateTime.wall(2024)].map(isAllowed)).toEqual(
    [true, false, true, false],
  );
});
