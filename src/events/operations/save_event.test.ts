import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { calendarPagesKey } from '../../calendar_ui/page/calendar_pages.ts';
import { answerChoice } from '../../ui_common/dialogs/fixtures/answer_choice.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { CalendarAccount } from '../calendars/calendar_account.ts';
import { calendarAccountManagerKey } from '../calendars/calendar_account_manager.ts';
import { CalendarCategory } from '../calendars/calendar_category.ts';
import { categoryFilterKey } from '../calendars/category_filter.ts';
import { CalendarEvent } from '../model/calendar_event.ts';
import { agendaItemsKey } from '../range/agenda_items.ts';
import { eventManagerKey } from '../store/event_manager.ts';
import { moveToCategory } from './move_to_category.ts';
import { openedItem } from './opened_item.ts';
import { saveEditedEvent, saveNewEvent } from './save_event.ts';

let device: TestDevice;
let services: Services;
const monday = DateTime.wall(2027, 1, 4, 10);
const weekly = new RecurrenceRule({ frequency: 'weekly' });
const meeting = new CalendarEvent({ id: 'a', title: '周会', start: monday, recurrence: weekly });

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice({ now: monday });
  services = await startServices(device);
});
afterEach(() => device.dispose());

const events = () => services.get(eventManagerKey);

type Fields = Parameters<CalendarEvent['copyWith']>[0];

/** Edits an event or one of its days, as a form does. */
function edit(id: string, changes: Fields) {
  const opened = openedItem(id, other => events().getEvent(other));
  if (!opened) throw new Error(id);
  return saveEditedEvent(services, opened, opened.copyWith(changes));
}

const answer = (row: number | null) => answerChoice(services.get(presenterKey), row);

/** What the calendar shows until the end of January. */
function shown(): string {
  return services
    .get(agendaItemsKey)
    .viewEntriesOfRange(monday, DateTime.wall(2027, 1, 31))
    .map(({ title, start }) => `${title} ${start.day}`)
    .join(', ');
}

test.each([
  [0, '周会 4, 周会 11, 晨会 19, 周会 25'],
  [1, '周会 4, 周会 11, 晨会 19, 晨会 26'],
  [2, '晨会 5, 晨会 12, 晨会 19, 晨会 26'],
  [null, '周会 4, 周会 11, 周会 18, 周会 25'],
])('a day of a series goes to another one, alone or with others: answer %s', async (row, expected) => {
  await saveNewEvent(services, meeting);
  const saved = edit('a__2027-01-18', { title: '晨会', start: monday.addDays(15), end: monday.addDays(15) });
  await answer(row);
  expect(await saved).toBe(row === null ? 'refused' : 'saved');
  expect(shown()).toBe(expected);
});

test('a day of a series that is saved as it was stays one, and nobody is asked', async () => {
  await saveNewEvent(services, meeting);
  const before = events().getEvent('a');
  expect(await edit('a__2027-01-18', { location: '' })).toBe('saved');
  expect(events().getEvent('a')).toBe(before);
});

test('a new repeat is never that of one day', async () => {
  await saveNewEvent(services, meeting);
  const saved = edit('a__2027-01-11', { recurrence: weekly.copyWith({ byWeekdays: ['tu'] }) });
  await answer(1);
  expect(await saved).toBe('saved');
  expect(shown()).toBe('周会 5, 周会 12, 周会 19, 周会 26');
});

test('a day that has left its series meanwhile is not written a second time', async () => {
  await saveNewEvent(services, meeting);
  const saved = edit('a__2027-01-18', { title: '晨会' });
  await events().saveEvent('a', event => event.copyWith({ exDates: [monday.addDays(14)] }));
  await answer(0);
  expect(await saved).toBe('gone');
  expect(shown()).toBe('周会 4, 周会 11, 周会 25');
});

test('a series that ends meanwhile, as on another device, does so at its new time too', async () => {
  await saveNewEvent(services, meeting);
  const saved = edit('a', { start: monday.with({ hour: 15 }), end: monday.with({ hour: 15 }) });
  const recurrence = weekly.copyWith({ until: monday.addDays(8) });
  await events().saveEvent('a', event => event.copyWith({ recurrence }));
  await answer(2);
  expect(await saved).toBe('saved');
  expect(shown()).toBe('周会 4, 周会 11');
});

test('the end is compared in the zones in which it is stored', async () => {
  const flight = new CalendarEvent({
    title: '飞往洛杉矶',
    start: monday.with({ hour: 13 }),
    startTimezone: 'Asia/Shanghai',
    end: monday.with({ hour: 9 }),
    endTimezone: 'America/Los_Angeles',
  });
  expect(await saveNewEvent(services, flight)).toBe('saved');
  const refused = saveNewEvent(services, flight.copyWith({ id: '', endTimezone: 'Asia/Tokyo' }));
  const { content } = await vi.waitUntil(() => services.get(presenterKey).layers.at(-1));
  expect(content).toMatchObject({ kind: 'confirm', question: { title: '时间错误' } });
  services.get(presenterKey).layers.at(-1)?.dismiss();
  expect(await refused).toBe('refused');
});

test('what a calendar elsewhere cannot take is refused, with a word', async () => {
  const calendars = services.get(calendarAccountManagerKey);
  await calendars.addAccount(new CalendarAccount({ id: 'o', type: 'outlook', displayName: 'Outlook' }));
  await calendars.addCategory(new CalendarCategory({ id: 'open', name: '工作', accountId: 'o' }));
  await calendars.addCategory(
    new CalendarCategory({ id: 'shut', name: '节日', accountId: 'o', isWritable: false }),
  );
  const toast = () => services.get(toastCenterKey).overlayToast.value?.text;
  await events().addEventList([meeting.copyWith({ categoryId: 'shut' })]);
  expect([await edit('a', { title: '晨会' }), toast()]).toEqual(['refused', '只读日历不支持编辑']);

  await events().saveEvent('a', event => event.copyWith({ categoryId: 'open' }));
  const workdays = weekly.copyWith({ skipHolidays: true });
  expect(await edit('a', { recurrence: workdays })).toBe('refused');
  expect(toast()).toBe('这个日历不支持按法定节假日重复，请换一种重复方式，或改存到「默认」日历');
  for (const [rule, text] of [
    [{ monthlyType: { type: 'MonthlyDay', days: [4, 18] } }, 'Outlook 日历不支持在一个月的多个日期重复'],
    [{ monthlyType: { type: 'MonthlyDay', days: [-2] } }, 'Outlook 日历不支持从月末倒数的重复'],
    [{ frequency: 'yearly', byMonths: ['jan', 'may'] }, 'Outlook 日历不支持在一年的多个月份重复'],
  ] as const) {
    const recurrence = new RecurrenceRule({ frequency: 'monthly', ...rule });
    expect([await edit('a', { recurrence }), toast()]).toEqual(['refused', expect.stringContaining(text)]);
  }
  expect(shown()).toBe('周会 4, 周会 11, 周会 18, 周会 25');
});

test('what others see, too, is meant by the clock here; a time from elsewhere without a zone stays so', async () => {
  const calendars = services.get(calendarAccountManagerKey);
  await calendars.addAccount(new CalendarAccount({ id: 'nas', type: 'caldav', displayName: '家' }));
  await calendars.addCategory(new CalendarCategory({ id: 'team', name: '工作', accountId: 'nas' }));
  const here = deviceTimeZone().name;
  const zoneOf = (id: string) => events().getEvent(id)?.startTimezone;
  const dentist = new CalendarEvent({ id: 'own', categoryId: 'team', title: '牙医', start: monday });
  await saveNewEvent(services, dentist);
  await events().addEvent(dentist.copyWith({ id: 'other' }), { sync: false });
  await events().addEvent(dentist.copyWith({ id: 'day', allDay: true }), { sync: false });
  for (const id of ['own', 'other']) await edit(id, { start: monday.addDays(1), end: monday.addDays(1) });
  await edit('day', { allDay: false, start: monday, end: monday });
  expect(['own', 'other', 'day'].map(zoneOf)).toEqual([here, null, here]);
  expect(events().getEvent('own')?.start).toEqual(monday.addDays(1));
});

test('what is meant for all legal workdays is from Monday to Friday in the calendar of a server', async () => {
  const calendars = services.get(calendarAccountManagerKey);
  await calendars.addAccount(new CalendarAccount({ id: 'nas', type: 'caldav', displayName: '家' }));
  await calendars.addCategory(new CalendarCategory({ id: 'team', name: '工作', accountId: 'nas' }));
  const recurrence = new RecurrenceRule({ frequency: 'daily', dateFilter: 'legalWorkday', count: 3 });
  const typed = { title: '站会', start: monday.addDays(5), end: monday.addDays(5), recurrence };
  const toast = () => services.get(toastCenterKey).toast.value?.text;
  await saveNewEvent(services, new CalendarEvent({ ...typed, id: 'new', categoryId: 'team' }));
  expect(toast()).toBe('这个日历不认识法定节假日，改为按「周一到周五」重复');
  expect(shown()).toBe('站会 11, 站会 12, 站会 13');
  await events().deleteEvent('new');

  await events().addEvent(meeting.copyWith({ categoryId: 'team', recurrence: null }));
  expect(await edit('a', { recurrence })).toBe('saved');
  expect(shown()).toBe('周会 4, 周会 5, 周会 6');
});

test('an event does not take the place of its copy in another calendar of a server', async () => {
  const calendars = services.get(calendarAccountManagerKey);
  await calendars.addAccount(new CalendarAccount({ id: 'nas', type: 'caldav', displayName: '家' }));
  for (const id of ['team', 'home'])
    await calendars.addCategory(new CalendarCategory({ id, name: id, accountId: 'nas' }));
  const invitation = new CalendarEvent({ title: '婚礼', icsUid: 'wedding', start: monday });
  for (const id of ['team', 'home'])
    await events().addEvent(invitation.copyWith({ id, categoryId: id }), { sync: false });
  expect(await moveToCategory(services, 'team', 'home')).toBe(false);
  expect(services.get(toastCenterKey).toast.value?.text).toBe('这个日历里已有同一个日程');
  expect(events().getEvent('team')?.categoryId).toBe('team');
});

test('says where an event is that is not in sight, and leads there', async () => {
  const toast = () => services.get(toastCenterKey).toast.value;
  const pages = services.get(calendarPagesKey);
  const showDate = vi.fn();
  const showsDay = (day: DateTime) => day.isSameDay(monday);
  pages.add({ date: monday, showDate, returnToday() {}, showsDay });
  await saveNewEvent(services, meeting);
  const newYear = monday.addDays(-3);
  const recurrence = new RecurrenceRule({ frequency: 'daily', dateFilter: 'legalWorkday' });
  await saveNewEvent(services, new CalendarEvent({ start: newYear, end: newYear, recurrence }));
  expect(toast()).toBeNull();
  const day = monday.addDays(9);
  await saveNewEvent(services, meeting.copyWith({ id: 'b', start: day, end: day }));
  expect(toast()?.text).toBe('已安排在1月13日 周三 10:00');
  toast()?.action?.run();
  expect(showDate).toHaveBeenCalledWith(day);

  // Which calendars are singled out concerns only the pages that show these alone.
  services.get(categoryFilterKey).toggle('default_category_family');
  await saveNewEvent(services, meeting.copyWith({ id: 'c' }));
  expect(toast()).toBeNull();
  const singledOut = services.get(categoryFilterKey).value;
  pages.add({ date: monday, showDate, returnToday() {}, showsDay, singledOut });
  await saveNewEvent(services, meeting.copyWith({ id: 'd' }));
  expect(toast()?.text).toContain('已保存到「默认」');
});
