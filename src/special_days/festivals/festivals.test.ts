/*
 * Tests the festivals from the form and the list down to the stored data, and the overview's solar
 * terms and article links. Each test starts the services on a fresh test device, whose clock
 * stands at 9:00 on December 30, 2026. Changes go through the form state or the list state, and
 * are then checked in the manager, in the toasts and in what a day shows. The manager is looked up
 * anew at each use, because a test may replace the services.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { dayLabelsKey } from '../../calendar_core/festivals/day_labels.ts';
import { holidayManagerKey } from '../../calendar_core/festivals/holiday_manager.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { goOn } from '../../form_parts/drafts/fixtures/go_on.ts';
import { formDraftsKey } from '../../form_parts/drafts/form_drafts.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { HolidayFormState } from './editor/holiday_form.ts';
import { HolidayListState } from './list/holiday_list.ts';
import { upcomingFestivals, upcomingSolarTerms } from './overview/coming_days.ts';
import { festivalEntry } from './overview/festival_articles.ts';
import { yearlyDateText } from './yearly_date_text.ts';

let device: TestDevice;
let services: Services;

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice({ now: DateTime.wall(2026, 12, 30, 9) });
  services = await startServices(device);
});
// Reads the variable only when the test is over, so a device that was reopened during the test is
// the one disposed of.
afterEach(() => device.dispose());

const manager = () => services.get(holidayManagerKey);
const named = (name: string) => manager().holidays.find(holiday => holiday.name === name);
const toast = () => services.get(toastCenterKey).toast.value?.text;

/** What the month, the lists of a day and the list of festivals say of a day. */
function shownOn(day: DateTime) {
  const festivals = upcomingFestivals(manager().calendar, device.clock.today);
  return [
    services.get(dayLabelsKey).forDate(day).label,
    services
      .get(agendaItemsKey)
      .viewEntriesOfRange(day, day, { showHidden: true })
      .map(({ title }) => title)
      .join(' '),
    festivals.find(({ date }) => date.isSameDay(day))?.holiday.name,
  ];
}

test('a festival of higher priority leads its day everywhere, until it is switched off for good', async () => {
  // This is Teachers' Day, 254 days after the clock's today, and so within the 365 days that
  // upcomingFestivals looks through.
  const day = DateTime.wall(2027, 9, 10);
  const form = new HolidayFormState(services);
  // A form without a name is not saved, and marks the name as missing.
  expect([await form.save(), form.isNameMissing]).toEqual([false, true]);
  form.setName(' 厂庆日 ');
  form.change({ shortName: '厂庆', month: 9, day: 10, priority: 8 });
  expect([await form.save(), toast()]).toEqual([true, '节日已创建']);
  expect(shownOn(day)).toEqual(['厂庆', '厂庆日 教师节', '厂庆日']);

  const list = new HolidayListState({ services });
  const factoryDay = named('厂庆日');
  // The check is there for the type. If the festival were missing, the next expectation would
  // fail, because its day would still show it or never have shown it.
  if (factoryDay) await list.setEnabled(factoryDay, false);
  expect(shownOn(day)).toEqual(['教师节', '教师节', '教师节']);

  const edited = new HolidayFormState(services, factoryDay?.id);
  edited.setName('建厂纪念日');
  expect([await edited.save(), toast()]).toEqual([true, '节日已更新']);
  // Saving a new name through the form must not switch the festival on again, nor change its short
  // name.
  expect(named('建厂纪念日')).toMatchObject({ shortName: '厂庆', enable: false });
});

test.each([
  ['清明节', { type: 'variation', year: -3, month: 0, day: 0 }],
  ['母亲节', { type: 'variation', year: 5, month: 2, day: 0 }],
  ['除夕', { type: 'lunar', year: 0, month: 12, day: 30 }],
  ['国庆节', { type: 'solar', year: 0, month: 10, day: 1 }],
])('the form leaves the day of %s as it is', async (name, rule) => {
  // Only the priority is changed, so the type, year, month and day must come back from the form
  // exactly as they were read, whichever type the rule has.
  const form = new HolidayFormState(services, named(name)?.id);
  form.change({ priority: 3 });
  expect(await form.save()).toBe(true);
  expect(named(name)).toMatchObject({ ...rule, priority: 3, enable: true });
});

test('a weekday that does not exist is Monday in the form, and once it is saved', async () => {
  // Created through the manager, past the form, so that a day of 9 gets stored. The form reads it
  // as weekday 1, and saving writes that 1 back while year 5 and month 2 stay.
  await manager().create({ name: '旧节日', type: 'variation', year: 5, month: 2, day: 9, enable: true });
  const form = new HolidayFormState(services, named('旧节日')?.id);
  expect(form.fields.weekday).toBe(1);
  form.change({ priority: 3 });
  await form.save();
  expect(named('旧节日')).toMatchObject({ year: 5, month: 2, day: 1 });
});

test.each([
  ['a solar 31st as a lunar day', [{ month: 12, day: 31 }, { kind: 'lunar' }], '腊月三十'],
  ['a lunar 30th in February', [{ kind: 'lunar', month: 2, day: 30 }, { kind: 'solar' }], '2月29日'],
  ['the last day of a longer month', [{ day: 31 }, { month: 4 }], '4月30日'],
] as const)('no festival on a day that does not exist: %s', (_, changes, date) => {
  const form = new HolidayFormState(services);
  // The changes are made one after another, because a day is cut to fit by the change that makes
  // it impossible: December 31 holds as a solar day and becomes 30 only when the kind turns lunar.
  // February keeps a 29th, as the date has no year.
  for (const change of changes) form.change(change);
  const { kind, month, day } = form.fields;
  expect(yearlyDateText({ type: kind, month, day })).toBe(date);
});

test('a festival that cannot be stored is said to be, and one deleted meanwhile can be made anew', async () => {
  const form = new HolidayFormState(services, named('教师节')?.id);
  form.setName('园丁节');
  vi.spyOn(console, 'error').mockReturnValue();
  // Only the first update is rejected; later saves reach the real manager. What was typed must
  // still count as unsaved after the failure.
  vi.spyOn(manager(), 'update').mockRejectedValueOnce(new Error('满'));
  expect([await form.save(), toast(), form.hasUnsavedText]).toEqual([false, '保存失败: 满', true]);

  await manager().delete(named('教师节')?.id ?? 0);
  // The first save after the deletion only reports it and returns false. The second one creates
  // the festival from what is still in the form.
  expect([await form.save(), toast()]).toEqual([false, '这个节日已被删除，再次保存会重新创建']);
  expect([await form.save(), toast()]).toEqual([true, '节日已创建']);
  expect(named('园丁节')).toMatchObject({ shortName: '园丁节', month: 9, day: 10, enable: true });
});

test('what was typed for a festival outlives the app', async () => {
  const teachersDay = named('教师节')?.id;
  for (const id of [undefined, teachersDay]) new HolidayFormState(services, id).setName('园丁节');
  // The drafts must be written before the device is reopened, or the new services might not find
  // them.
  await services.get(formDraftsKey).finishWrites();
  device = await device.reopen();
  services = await startServices(device);
  for (const id of [undefined, teachersDay]) {
    const next = new HolidayFormState(services, id);
    // The fields start with what is stored, empty for a new festival, and the draft is only
    // offered beside them. It takes effect through goOn, and saving then clears the offer.
    expect([next.fields.name, next.left?.offered]).toEqual([id === undefined ? '' : '教师节', '园丁节']);
    await goOn(next).save();
    expect(new HolidayFormState(services, id).left?.offered).toBeNull();
  }
  // One is newly created, the other is Teachers' Day under its new name.
  expect(manager().holidays.filter(({ name }) => name === '园丁节')).toHaveLength(2);
});

test('a switched festival is stored at once, and then goes to its place', async () => {
  const list = new HolidayListState({ services });
  const names = () => list.rows.map(({ holiday }) => holiday.name);
  list.attach(() => {});
  const before = names();
  const newYear = named('元旦');
  if (newYear) await list.setEnabled(newYear, false);
  // The manager already has the new value, while the order is unchanged: the list sorts a switched
  // row by its old value until it has moved.
  expect([named('元旦')?.enable, names()]).toEqual([false, before]);
  expect(list.rows[0]).toMatchObject({ isEnabled: false, move: 'down' });
  // The row settles after 350 + 500 = 850 milliseconds, so one second is enough. It then stands
  // first among those that are switched off.
  device.clock.advance(1_000);
  expect(names().indexOf('元旦')).toBe(names().findIndex(name => !named(name)?.enable));

  list.setSearch(' 万圣夜 ');
  expect(names()).toEqual(['万圣节前夜']);
  // The Mid-Autumn Festival is lunar, while the tab still chosen is the solar one: a search looks
  // through all tabs.
  list.setSearch('秋');
  expect(names()).toEqual(['中秋节']);
  // A lone bracket is no valid regular expression. It has to be taken as plain text that matches
  // nothing, and must not throw.
  list.setSearch('(');
  expect(names()).toEqual([]);
});

test('solar terms of the coming year, today and the same one next year included', () => {
  // The winter solstice falls on December 22 in both years, so it appears with 0 and with 365
  // days. A day later the first one has passed, and the list starts with the next term.
  const terms = upcomingSolarTerms(DateTime.wall(2026, 12, 22));
  expect([terms[0], terms.at(-1)]).toMatchObject([
    { name: '冬至', days: 0 },
    { name: '冬至', days: 365 },
  ]);
  expect(upcomingSolarTerms(DateTime.wall(2026, 12, 23))[0]?.name).toBe('小寒');
});

// The three cases are an article named like the festival, one with a title of its own, and a
// festival without a known article, whose path has no number. The search uses the festival's own
// name in each case.
test.each([
  ['立春', '/item/立春/8896'],
  ['劳动节', '/item/五一国际劳动节/810559'],
  ['厂庆日', '/item/厂庆日'],
])('the article about %s', (name, path) => {
  const { url, searchUrl } = festivalEntry(name);
  expect(decodeURIComponent(new URL(url).pathname)).toBe(path);
  expect(new URL(searchUrl).searchParams.get('wd')).toBe(`${name} 百度百科`);
});
