/*
 * Drives EventFormState without drawing it, against services started on a test device whose clock
 * stands still until a test moves it. Most tests type into a form, change the store or the clock
 * behind its back, then save or open a second form and compare. Forms opened over the same
 * services share their store of drafts, so a fresh form shows what an earlier one has left. The
 * device and the services are replaced before each test and again by restart.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { ClockTime } from '../../base/time/clock_time.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { setDeviceTimeZone } from '../../base/time/device_zone.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { findZone } from '../../calendar_core/time/zone_database.ts';
import { calendarMoveLockKey } from '../../cloud/calendar_move_lock.ts';
import { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { calendarDeleter } from '../../events/calendars/calendar_deleter.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { changeEventDay } from '../../events/operations/save_event.ts';
import { seriesNeedsOf } from '../../events/operations/series_needs.ts';
import { deleteFromEventSeries } from '../../events/series/edit_event_series.ts';
import { moveItem } from '../../events/series/move_item.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { describeRecurrenceRule } from '../../events/texts/repeat_text.ts';
import { goOn } from '../../form_parts/drafts/fixtures/go_on.ts';
import { formDraftsKey } from '../../form_parts/drafts/form_drafts.ts';
import { SqlError } from '../../platform/sqlite.ts';
import { answerChoice } from '../../ui_common/dialogs/fixtures/answer_choice.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { changeEndZone, changeStartZone } from '../../ui_common/pickers/time_zones/change_zones.ts';
import { type EventFormInput, EventFormState } from './event_form.ts';

let device: TestDevice;
let services: Services;
/**
 * A Wednesday two days before the new year, so that words such as 下周三 lead into 2027.
 */
const morning = DateTime.wall(2026, 12, 30, 10);

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice({ now: morning });
  services = await startServices(device);
});
// Reads the variable at the end of the test, so after a restart it is the reopened device that is
// disposed.
afterEach(() => device.dispose());

/**
 * A function rather than a constant, because restart puts other services in place and a kept
 * manager would belong to the old ones.
 */
const events = () => services.get(eventManagerKey);
const open = (input?: EventFormInput) => new EventFormState(services, input);

/**
 * Closes the app and starts it again on the same storage. Drafts and settings must be written out
 * before the device is reopened, or the test would measure lost writes. Forms opened earlier still
 * hold the old services, so open new ones afterwards.
 */
async function restart(): Promise<void> {
  await services.get(formDraftsKey).finishWrites();
  await services.get(appSettingsKey).saveAllSettings();
  device = await device.reopen();
  services = await startServices(device);
}

test('a typed title becomes an event with its dates, and is kept as a draft no longer', async () => {
  const form = open();
  form.title.onTextChanged('明天晚上8点开会');
  form.setTexts({ location: '三楼' });
  form.setCategory('default_category_work');
  expect(await form.save()).toBe(true);
  expect(events().events).toMatchObject([
    { title: '开会', location: '三楼', categoryId: 'default_category_work', color: 0xff2196f3 },
  ]);
  // 明天 is counted from 30 December, which gives the 31st at 20:00.
  expect(events().events[0]?.start?.toIso()).toContain('2026-12-31T20:00');
  await restart();
  // The calendar chosen for the saved event is proposed for the next one, and the saved text is no
  // longer offered.
  expect(open()).toMatchObject({ categoryId: 'default_category_work', left: { offered: null } });
});

// Each row has the title, the expected day with its time or 全天, and optionally the all-day setting
// and the start asked for. A time that has already passed today goes to tomorrow: 早上7:30 typed at
// 22:20 on 30 December means the 31st. With a start on 5 January, 晚上12点 is midnight at the end of
// that day, so 6 January 00:00.
test.each<[string, string, { mode?: string; start?: DateTime }?]>([
  ['下周三开家长会', '01-06 全天'],
  ['下周三开家长会', '01-06 09:00', { mode: 'false' }],
  ['今天开家长会', '12-30 23:00', { mode: 'false' }],
  ['开家长会', '12-30 全天', { mode: 'true', start: DateTime.wall(2026, 12, 30, 23) }],
  ['晚上9点开家长会', '12-31 21:00', { mode: 'true' }],
  ['早上7:30送娃', '12-31 07:30'],
  ['早上7:30送娃', '01-05 07:30', { start: DateTime.wall(2027, 1, 5, 23) }],
  ['晚上12点抢票', '01-06 00:00', { start: DateTime.wall(2027, 1, 5, 23) }],
  ['3点开会', '12-31 15:00'],
  ['每天早上7点跑步', '12-31 07:00'],
  ['每月5号还房贷', '01-05 全天'],
  ['每月5号还房贷', '01-05 20:00', { mode: 'false' }],
  ['每天晚上11点喝药', '12-30 23:00', { start: DateTime.wall(2027, 3, 5, 23) }],
])('late in the evening %s is on %s', async (title, expected, { mode = '__last__', start } = {}) => {
  // At 22:20 the next full hour is 23:00, the last one of the day, which is where a timed event of
  // today lands.
  device.clock.instant = DateTime.wall(2026, 12, 30, 22, 20).instant;
  services.get(appSettingsKey).change({ formAllDayMode: mode });
  const form = open({ start });
  // Key by key, as 下周 alone names no day.
  for (let length = 1; length <= title.length; length++) form.title.onTextChanged(title.slice(0, length));
  // Characters 5 to 16 of the ISO text are month, day, hour and minute: 2026-12-31T07:30 gives
  // 12-31 and 07:30.
  const { dates } = form.section;
  const [day, time = ''] = dates.start?.toIso().slice(5, 16).split('T') ?? [];
  expect(`${day} ${dates.allDay ? '全天' : time}`).toBe(expected);
  // What words have made of one event is no choice for the next.
  await form.save();
  // The first row becomes an all-day event by its words, yet the next form is timed again. Only
  // the setting 'true' makes it open as all-day.
  expect(open().section.dates.allDay).toBe(mode === 'true');
});

test('a time that was set by hand holds whatever day is typed', () => {
  const form = open();
  // In the table above the same title makes an event of the whole day. The hour set by hand
  // prevents that, so the words move the day to 6 January and 16:00 stays.
  form.section.setStartTime(new ClockTime(16, 0));
  form.title.onTextChanged('下周三开家长会');
  expect(form.section.dates).toMatchObject({ allDay: false, start: DateTime.wall(2027, 1, 6, 16) });
});

test.each([undefined, DateTime.wall(2026, 12, 31, 20)])(
  'what was typed outlives the app, with the day that it meant: %s',
  async start => {
    const form = open({ start });
    form.title.onTextChanged('明天晚上8点家长会');
    form.setTexts({ description: '带户口本' });
    await restart();
    // A day later 明天 would mean 1 January. The draft must therefore bring back the date it was
    // read as, 31 December, and not read its words again.
    device.clock.advance(24 * 60 * 60 * 1000);
    // The new form opens empty with a start of its own. The old text is merely offered, until goOn
    // takes it up along with its dates.
    const next = open({ start: morning.addDays(5) });
    expect([next.title.text, next.left?.offered]).toEqual(['', '明天晚上8点家长会']);
    goOn(next);
    expect([next.title.text, next.description]).toEqual(['明天晚上8点家长会', '带户口本']);
    expect(next.section.dates.start?.toIso()).toContain('2026-12-31T20:00');

    // Clearing the form that took up the draft also drops the stored one, so the next form has
    // nothing to offer.
    next.clear();
    expect(next).toMatchObject({ hasUnsavedText: false, description: '' });
    expect(open().left?.offered).toBeNull();
  },
);

test('a form opens as it was asked for, and what was left before is offered until something is saved, or for a day', async () => {
  // Opens a fresh form at each call, so it tells what is stored at that moment and not what an
  // open form was offered earlier.
  const offered = () => open().left?.offered;
  open().title.onTextChanged('晚上8点跑步');
  device.clock.advance(24 * 60 * 60 * 1000);
  const next = open({ start: DateTime.wall(2027, 1, 20, 9) });
  next.title.onTextChanged('打球');
  expect(offered()).toBe('打球');
  // This form keeps the offer that it found when it was opened, though a fresh form would by now
  // be offered 打球.
  expect(next.left?.offered).toBe('晚上8点跑步');
  expect(await next.save()).toBe(true);
  expect(events().events).toMatchObject([{ title: '打球', start: DateTime.wall(2027, 1, 20, 9) }]);
  // Saving ends both: the draft of the saved form and the older text that it was still offering.
  expect(offered()).toBeNull();

  open().title.onTextChanged('晚上8点跑步');
  // What was typed meanwhile is not lost either.
  const swapped = open();
  // Taking up the offer swaps the two texts: the run goes into the title and 买菜 becomes the offer.
  // Saving the run then leaves 买菜 for the next form.
  swapped.title.onTextChanged('买菜');
  goOn(swapped);
  expect([swapped.title.text, swapped.left?.offered]).toEqual(['晚上8点跑步', '买菜']);
  await swapped.save();
  expect(offered()).toBe('买菜');

  open().title.onTextChanged('体检');
  expect(offered()).toBe('体检');
  // Offering null throws away what was left.
  open().left?.offer(null);
  expect(offered()).toBeNull();
  open().title.onTextChanged('体检');
  // After 24 hours above the text was still offered, after 48 it is gone.
  device.clock.advance(48 * 60 * 60 * 1000);
  expect(offered()).toBeNull();
});

test('however often it is pressed, it is saved once; what cannot be stored stays in the form', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  // Only the first call fails. Later ones reach the real method, so the same form can be saved on
  // a second try.
  const change = vi.spyOn(events(), 'change').mockRejectedValueOnce(new SqlError('full', 'disk full'));
  const form = open({ text: '体检' });
  expect(await form.save()).toBe(false);
  expect(form).toMatchObject({ isSaving: false, hasUnsavedText: true });
  // Both saves start before either has ended. The first one stores the event, and the second
  // returns false instead of storing it again.
  expect(await Promise.all([form.save(), form.save()])).toEqual([true, false]);
  // Two calls are the one that failed and the one that stored. The refused press never reached the
  // store.
  expect([change.mock.calls.length, events().events.length]).toEqual([2, 1]);
});

test('only a move to another account goes on without the form', async () => {
  const club = new CalendarCategory({ id: 'club', name: '社团', accountId: 'home' });
  await services
    .get(calendarAccountManagerKey)
    .addAccount(new CalendarAccount({ id: 'home', type: 'caldav', displayName: '家里', calendars: [club] }));
  await events().addEvent(
    new CalendarEvent({ id: 'call', categoryId: 'default_category_work', start: morning }),
  );
  const form = open({ id: 'call' });
  // The event lies in a built-in calendar. Choosing another built-in one must keep the form open
  // during the save, while club belongs to the account home and lets it close.
  const mayClose = ['default_category_family', 'club'].map(id => {
    form.setCategory(id);
    return form.canCloseWhileSaving;
  });
  expect(mayClose).toEqual([false, true]);
  // Locks the event by its id, as a running move does, and returns the function that ends the
  // lock. The form follows without being told.
  const endMove = services.get(calendarMoveLockKey).acquire([], ['call']);
  expect(form.isMoving).toBe(true);
  endMove?.();
  expect(form.isMoving).toBe(false);
});

test('a calendar that was deleted meanwhile is replaced before anything is stored', async () => {
  const form = open({ text: '家长会' });
  form.setCategory('default_category_family');
  // The calendar goes after it was chosen, so the form still holds an id that no longer leads
  // anywhere.
  await calendarDeleter(services).deleteCalendarCategory('default_category_family');
  // The first save stores nothing: it puts the default calendar in place and raises the flag for
  // the warning. The second save counts as the user's consent.
  expect(await form.save()).toBe(false);
  expect(form).toMatchObject({ hasLostCalendar: true, categoryId: 'default_category_none' });
  expect(await form.save()).toBe(true);
  expect(events().events).toMatchObject([{ title: '家长会', categoryId: 'default_category_none' }]);
});

test('an edit leaves alone what has changed elsewhere since the form was opened', async () => {
  await events().addEvent(new CalendarEvent({ id: 'a', title: '例会', start: morning, location: '二楼' }));
  const form = open({ id: 'a' });
  expect(form.hasUnsavedText).toBe(false);
  form.section.setStartTime(new ClockTime(14, 0));
  // Changes two fields that the form has not touched, while the form still shows their old values.
  await events().saveEvent('a', event => event.copyWith({ title: '周例会', location: null }));
  expect(await form.save()).toBe(true);
  // Only the changed start is written. Storing the whole form would bring back the title 例会 and
  // the place 二楼.
  expect(events().getEvent('a')).toMatchObject({ title: '周例会', location: null });
  expect(events().getEvent('a')?.start?.hour).toBe(14);
});

test('what was left in a form is merged with what has changed since, also where the form is opened again', async () => {
  const start = DateTime.wall(2027, 1, 7, 10);
  const stored = { id: 'a', title: '例会', description: '请准时\n带电脑', start, end: start.add(3600e6) };
  await events().addEvent(new CalendarEvent(stored));
  const left = open({ id: 'a' });
  // Only the end is changed, from 11:00 to 11:30, and below only the last line of the description.
  left.section.setEndTime(new ClockTime(11, 30));
  left.setTexts({ description: '请准时\n带电脑和纪要' });
  // Meanwhile the stored event gets another title, a new first line and a day 13 days later, 20
  // January.
  await events().saveEvent('a', event =>
    event.copyWith({
      title: '周例会',
      description: '议程：预算\n请准时\n带电脑',
      start: start.addDays(13),
      end: start.addDays(13).add(3600e6),
    }),
  );
  // Both sides survive: the new first line and the edited last one, the new day and the later end.
  const expected = [
    '周例会',
    '议程：预算\n请准时\n带电脑和纪要',
    '2027-01-20T10:00:00.000',
    '2027-01-20T11:30:00.000',
  ];
  left.catchUp();
  // The form that stayed open and one that takes up its draft must come to the same result.
  for (const form of [left, goOn(open({ id: 'a' }))]) {
    const { title, description, section } = form;
    const times = [section.dates.start, section.dates.end].map(time => time?.toIso());
    expect([title.text, description, ...times]).toEqual(expected);
  }
  await left.save();
  expect(events().getEvent('a')).toMatchObject({
    description: expected[1],
    end: DateTime.wall(2027, 1, 20, 11, 30),
  });
});

test.each(['single', 'future', 'all'] as const)(
  'what is typed in the form of a day goes along when it is moved by hand: %s',
  async scope => {
    const monday = DateTime.wall(2027, 1, 4, 10);
    const recurrence = new RecurrenceRule({ frequency: 'weekly', byWeekdays: ['mo', 'we'] });
    await events().addEvent(new CalendarEvent({ id: 'a', title: '例会', start: monday, recurrence }));
    // The id names a single day of the series, here the third Monday: 4 January plus 14 days.
    const left = open({ id: 'a__2027-01-18' });
    left.setTexts({ description: '带上纪要' });
    const date = monday.addDays(14);
    const moved = await changeEventDay(services, { seriesId: 'a', date, scope }, event =>
      moveItem(event, { start: date.addDays(1) }),
    );
    // Moving all days keeps the series id, and just the date in it changes from the 18th to the
    // 19th. For the other scopes the moved day has the id that changeEventDay returns.
    const id = scope === 'all' ? 'a__2027-01-19' : moved?.id;
    expect(goOn(open({ id })).description).toBe('带上纪要');
    // The form opened before the move finds the day too, and takes over its new date without
    // losing the text.
    left.catchUp();
    expect([left.section.dates.start, left.description]).toEqual([date.addDays(1), '带上纪要']);
  },
);

test.each(['single', 'future'] as const)(
  'what is typed for a day that was deleted since is not taken for another one: %s',
  async scope => {
    const monday = DateTime.wall(2027, 1, 4, 10);
    const recurrence = new RecurrenceRule({ frequency: 'weekly' });
    await events().addEvent(new CalendarEvent({ id: 'a', title: '例会', start: monday, recurrence }));
    const left = open({ id: 'a__2027-01-18' });
    left.setTexts({ description: '带上纪要' });
    const day = { seriesId: 'a', date: monday.addDays(14), scope };
    await events().change(edit => deleteFromEventSeries(edit, seriesNeedsOf(services), day));
    // Not awaited yet, because the save asks a question that the next line answers. Awaiting it
    // here would wait for an answer that nobody gives.
    const saved = left.save();
    await answerChoice(services.get(presenterKey), 0);
    // The save is given up and the series remains the one stored event: the text went neither to
    // another day nor into a new event.
    expect([await saved, events().events.length]).toEqual([false, 1]);
  },
);

test('an event that was deleted meanwhile can be saved as a new one', async () => {
  const look = { color: 0xfff44336, star: true };
  await events().addEvent(new CalendarEvent({ id: 'a', title: '例会', start: morning, ...look }));
  const form = open({ id: 'a' });
  form.setTexts({ description: '带上纪要' });
  await events().deleteEvent('a');
  // The first save reports the deletion and stores nothing, so that the event does not come back
  // unnoticed. Saving again makes it anew.
  expect(await form.save()).toBe(false);
  expect(services.get(toastCenterKey).toast.value?.text).toContain('已被删除');
  // The text is also offered later, when this form is closed.
  expect(open().left?.offered).toBe('例会');
  expect(await form.save()).toBe(true);
  expect(open().left?.offered).toBeNull();
  // Colour and star were never touched in the form, yet the new event has them.
  expect(events().events).toMatchObject([{ title: '例会', description: '带上纪要', ...look }]);
});

test('who only looks at an event has changed nothing', async () => {
  // Odd seconds, an end on the next day and a yearly repeat: values that a form might round or
  // tidy up when it reads them.
  const fields = {
    start: morning.with({ second: 20 }),
    end: morning.addDays(1),
    recurrence: new RecurrenceRule({ frequency: 'yearly' }),
  };
  // A title with a line break and a trailing space, an empty description and an empty list of
  // reminders test the same for texts. None of it may count as a change by the user.
  const stored = [
    new CalendarEvent({ ...fields, title: '两行\n标题 ', description: '', reminders: [] }),
    // Events as older apps and calendar files have left them.
    new CalendarEvent({ ...fields, specialData: new SpecialDateData({ isLunar: true }) }),
    new CalendarEvent({ ...fields, allDay: true, startTimezone: 'Asia/Tokyo' }),
    new CalendarEvent({ ...fields, startTimezone: 'Europe/Paris', endTimezone: 'Asia/Tokyo' }),
  ];
  await events().addEventList(stored);
  for (const { id } of stored) {
    expect(open({ id }).hasUnsavedText).toBe(false);
    // The same holds for one later day of the series, opened by its date a year on.
    expect(open({ id: `${id}__2027-12-30` }).hasUnsavedText).toBe(false);
  }
  const [{ id, title }] = stored as [CalendarEvent];
  const form = open({ id });
  form.setTexts({ location: '三楼' });
  const saved = form.save();
  await answerChoice(services.get(presenterKey), 2);
  await saved;
  // Saving the new place leaves the title exactly as stored, with its line break and trailing
  // space.
  expect(events().getEvent(id)).toMatchObject({ title, location: '三楼' });
});

test('no word changes a range that was drawn, and it comes back with the title', async () => {
  // Stands for a range drawn on the calendar: a draft in the store on 5 January, six days after
  // the clock's day.
  await events().addEvent(new CalendarEvent({ id: 'drawn', isDraft: true, start: morning.addDays(6) }));
  const form = open({ id: 'drawn' });
  // Read as usual, these words would lead to 31 December and 1 January. The drawn day must hold
  // against both, also after the form was cleared in between.
  for (const text of ['明天晚上8点家长会', '后天体检']) {
    form.title.onTextChanged(text);
    expect(form.section.dates.start?.toIso()).toContain('2027-01-05T10:00');
    form.clear();
  }
  form.title.onTextChanged('和班主任通电话');
  // The second form is opened without the id of the range, so its day can only come from the
  // draft.
  expect(goOn(open()).section.dates.start?.toIso()).toContain('2027-01-05T10:00');
});

test('a reminder that nobody chose is not taken for a choice when the text comes back', async () => {
  const offsets = (form: EventFormState) => form.section.reminders.map(({ trigger }) => trigger.offset);
  // Noted before anything is typed, to compare with what a new form proposes at the end.
  const usual = offsets(open());
  open().title.onTextChanged('5分钟后关火');
  const restored = goOn(open());
  // The words alone have set one reminder with offset 0. It comes back with the text, but saving
  // it must not make it the usual one.
  expect([restored.title.text, offsets(restored)]).toEqual(['5分钟后关火', [0]]);
  await restored.save();
  expect(offsets(open())).toEqual(usual);
});

const [shanghai, sanFrancisco] = ['Asia/Shanghai', 'America/Los_Angeles'];

// Each row has the title typed before the zone is chosen, the expected dates, and optionally the
// title typed afterwards. At 10:00 in Shanghai it is 18:00 on 29 December in Los Angeles, so 开会
// begins at the next full hour, 19:00 on the 29th. A plain 16点 has passed there by then and means
// the 30th.
test.each<[string, string, string?]>([
  ['', '03-25 16:00 – 17:00 America/Los_Angeles', '3月25日16点和Amy过logo方案'],
  // The day is the one that the clock shows there, or the next one.
  ['', '12-30 16:00 – 17:00 America/Los_Angeles', '16点和Amy过logo方案'],
  ['3月25日16点和Amy过logo方案', '03-25 16:00 – 17:00 America/Los_Angeles'],
  ['明天16点和Amy过logo方案', '12-31 16:00 – 17:00 America/Los_Angeles', '明天16点和Amy过logo方案，带稿'],
  ['每周日20点和爸妈视频', '01-03 20:00 – 21:00 America/Los_Angeles 每周日'],
  ['开会', '12-29 19:00 – 20:00 America/Los_Angeles'],
])('words are meant by the clock of the chosen zone: %s, then the zone', async (before, expected, after) => {
  const china = findZone(shanghai);
  if (china) setDeviceTimeZone(china);
  // Set after the zone, so that the device's clock reads 10:00 in Shanghai.
  device.clock.instant = DateTime.wall(2026, 12, 30, 10).instant;
  const form = open();
  form.title.onTextChanged(before);
  form.section.setZonesShown(true);
  // Each change starts from the dates that the one before has left, as when the user picks both
  // zones in turn.
  for (const change of [changeStartZone, changeEndZone]) {
    form.section.changeZones(change(form.section.dates, sanFrancisco));
  }
  // Typed key by key, since a half-finished title passes through other meanings on its way. Rows
  // without a third value check the title from before.
  if (after)
    for (let length = 1; length <= after.length; length++) form.title.onTextChanged(after.slice(0, length));
  const { start, end, startTimezone, endTimezone, recurrence } = form.section.dates;
  expect(endTimezone).toBe(startTimezone);
  const repeat = recurrence ? ` ${describeRecurrenceRule(recurrence)}` : '';
  // The end is shown without its day: the first six characters, such as 03-25 and the space, are
  // cut off.
  const [from, until] = [start, end].map(time => time?.toIso().slice(5, 16).replace('T', ' '));
  expect(`${from} – ${until?.slice(6)} ${startTimezone}${repeat}`).toBe(expected);
});

test('a clock that words name is that of the event', () => {
  const form = open();
  form.title.onTextChanged('旧金山时间3月26日上午10点和Amy通话');
  const { dates } = form.section;
  // The zone named in the title applies to both ends, and 10 is the hour of that zone, not of the
  // device.
  expect(dates).toMatchObject({
    startTimezone: sanFrancisco,
    endTimezone: sanFrancisco,
    start: { hour: 10 },
  });
  form.title.onTextChanged('今天晚上8点直播');
  // With words that name no zone, the one set by the earlier title goes away again instead of
  // sticking to the event.
  expect(form.section.dates).toMatchObject({ startTimezone: null, start: { hour: 20 } });
});
