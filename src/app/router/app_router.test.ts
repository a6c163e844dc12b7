/*
 * Sends a table of links through a real `AppRouter` and compares what is then in sight with the
 * text in the table. Before each run the services start on a test device and get a few items that
 * links can name, while forms and panels become empty dialogs whose title tells what would have
 * opened. `inSight` turns the tab, the chosen day, the top page and the open dialogs into one
 * line. The links run one after another on the same home page, so each also has to clear away what
 * the one before it left open.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { itemPanelsKey } from '../../calendar_ui/panel/item_panels.ts';
import { Course, CourseMeeting } from '../../courses/data/course.ts';
import { courseManagerKey } from '../../courses/data/course_manager.ts';
import { Timetable } from '../../courses/data/timetable.ts';
import { lessonDetailsKey } from '../../courses/lessons/lesson_details.ts';
import { ItemEditors } from '../../editing/open/item_editors.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { widgetSnapshotItemId } from '../../events/model/widget_item_id.ts';
import { itemEditorKey } from '../../events/operations/item_editor.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { selectedDayKey } from '../../month_grid/grid/day_selection.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { HomePageState } from '../shell/home_page.ts';
import { OpenedPages } from '../shell/opened_pages.ts';
import { keyedPages, tabPages } from '../shell/pages.tsx';
import { startServices } from '../start/fixtures/start_services.ts';
import { AppRouter } from './app_router.tsx';

let device: TestDevice;
let services: Services;
let pages: OpenedPages;
/**
 * 1 January 2027 is a Friday, so the 4th is a Monday and the 8th and 15th are Fridays.
 */
const january = (day: number) => DateTime.wall(2027, 1, day);
const weekly = new RecurrenceRule({ frequency: 'weekly' });

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  // Today for the whole test. A link that needs a day and has none falls back on it: `huangli`
  // opens `almanac_detail 2027-01-04`.
  device = await createTestDevice({ now: DateTime.wall(2027, 1, 4, 9) });
  // The services get this same object to open pages in, so `inSight` can read the top page from
  // it.
  pages = new OpenedPages([...keyedPages.keys()]);
  services = await startServices(device, {}, pages);
  const show = (title: string) => services.get(presenterKey).showAdaptiveFormSheet<true>(title, () => null);
  const editors = services.get(itemEditorKey);
  if (editors instanceof ItemEditors) {
    editors.showForm = async editor => {
      await show(editor.kind === 'new' ? `new ${editor.input.tab ?? 'event'}` : editor.kind);
      return false;
    };
  }
  services.get(itemPanelsKey).overPage = ({ id }) => void show(id);
  // The id `7` is also found for `007`, since digits are compared as a number. The series falls on
  // the 8th and 15th, so a link with such a day opens `class__2027-01-08`, and one without a day
  // opens `class` itself. `mum` is a birthday: a `countdown` link with that id finds no item of
  // its kind and opens the list instead.
  await services.get(eventManagerKey).addEventList([
    new CalendarEvent({ id: '7', title: '体检', start: january(8) }),
    new CalendarEvent({ id: 'class', title: '瑜伽', start: january(1), recurrence: weekly }),
    new CalendarEvent({
      ...{ id: 'mum', title: '妈妈', start: january(20), allDay: true },
      specialData: new SpecialDateData({ type: 'birthday' }),
    }),
  ]);
  services.provide(lessonDetailsKey, { open: key => void show(key) });
  const courses = services.get(courseManagerKey);
  await courses.saveTimetable(new Timetable({ uuid: 'spring', name: '春季', termStart: january(4) }));
  // Weekday 5 in the first week of a term that starts on the 4th is the 8th. The 15th is in the
  // second week, which the mask leaves out, so the link to that lesson opens nothing.
  const meetings = [new CourseMeeting({ uuid: 'friday', weekday: 5, weekMask: '1' })];
  await courses.saveCourse(new Course({ uuid: 'maths', timetableUuid: 'spring', name: '数学', meetings }));
  // Starts on Saturday the 2nd, so it falls on the 9th but not on the 10th. With the 9th a link
  // opens `water__2027-01-09`; with the 10th `findLinkedItem` finds no such occurrence and falls
  // back on `water`.
  await services
    .get(todoManagerKey)
    .addTodo(new TodoItem({ id: 'water', title: '浇花', start: january(2), recurrence: weekly }));
});
afterEach(() => device.dispose());

/** The tab, the chosen day if it is another than today, and what lies over the tab. */
function inSight(home: HomePageState): string {
  const { day } = services.get(selectedDayKey);
  const { top } = pages;
  // A string keeps its quotes, as in `festivals "festivals"`, and null is printed, as in
  // `auspicious null`. A page opened without input gives undefined, which is dropped below, so
  // that `world_clock` stands alone.
  const input = top?.input instanceof DateTime ? top.input.formatDateKey() : JSON.stringify(top?.input);
  const dialogs = services.get(presenterKey).layers.filter(({ open }) => open);
  // Parts that are false, null or undefined fall away. With the 8th chosen on 月历 and nothing open
  // this gives `almanac 2027-01-08`.
  return [
    home.currentTabId,
    day && !day.isSameDay(device.clock.today) && day.formatDateKey(),
    top && `> ${[top.name, input].filter(Boolean).join(' ')}`,
    ...dialogs.map(({ content }) => `> ${'title' in content ? content.title : content.kind}`),
  ]
    .filter(Boolean)
    .join(' ');
}

const message = 'cvcalendar://message?type=';
/**
 * The day goes into the link as three numbers. One row writes 30 February by hand: that counts as
 * no date, so the link ends at the tab 月历 without a chosen day.
 */
const on = (day: number) => `&year=2027&month=1&day=${day}`;

/**
 * Links and what they open while 便签 is shown. The last column is for phones without 月历 on their bar, where that
 * differs.
 */
const table: readonly (readonly [link: string, opens: string, withoutAlmanac?: string])[] = [
  // Pages
  ['cvcal://show/almanac', 'almanac'],
  ['cvcalendar://show/almanac?date=2027-01-08', 'almanac 2027-01-08', 'note > almanac_detail 2027-01-08'],
  ['cvcal://show/almanac?year=2026&month=13', 'almanac 2027-01-01', 'note > almanac_detail 2027-01-01'],
  ['cvcal://show/overview', 'overview'],
  ['cvcal://show/Calendar', 'calendar'],
  ['cvcal://show/todo/more', 'todo'],
  ['cvcal://show/note', 'note'],
  ['cvcal://show/record', 'record'],
  ['cvcal://show/holiday', 'note > festivals "festivals"'],
  ['cvcal://show/train_ticket', 'note > ticket_calendar'],
  ['cvcal://show/world_clock', 'note > world_clock'],
  // Tools, some on a day
  [`${message}upcoming`, 'note > upcoming_events'],
  [`${message}date_calc`, 'note > date_calc'],
  [`${message}festival`, 'note > festivals "festivals"'],
  [`${message}holiday${on(8)}`, 'almanac 2027-01-08', 'note > almanac_detail 2027-01-08'],
  [`${message}auspicious`, 'note > auspicious null'],
  [`${message}huangli`, 'note > almanac_detail 2027-01-04'],
  [`${message}huangli${on(8)}`, 'note > almanac_detail 2027-01-08'],
  [`${message}huangli&action=auspicious${on(8)}`, 'note > auspicious 2027-01-08'],
  [`${message}arrange&account=other&plan=2${on(8)}`, 'note > arrange {"day":"2027-01-08T00:00:00.000"}'],
  [`${message}cycle`, 'note > cycle null'],
  [`${message}birthday`, 'note > special_days "birthday"'],
  [`${message}remember`, 'note > special_days "anniversary"'],
  [`${message}countdown`, 'note > special_days "countdown"'],
  // Items
  [`${message}todo`, 'todo'],
  [`${message}todo&id=water`, 'note > water'],
  [`${message}todo&id=${widgetSnapshotItemId('water')}${on(9)}`, 'note > water__2027-01-09'],
  [`${message}todo&id=water${on(10)}`, 'note > water'],
  [`${message}todo&id=gone`, 'todo'],
  [`${message}course`, 'course'],
  [`${message}course&id=course_occurrence:maths:friday:2027-01-08${on(8)}`, 'note > maths:friday:2027-01-08'],
  [`${message}course&id=course_occurrence:maths:friday:2027-01-15${on(15)}`, 'note'],
  [`${message}event`, 'almanac'],
  [`${message}event&id=007${on(8)}`, 'note > 7'],
  [`${message}event&id=class${on(8)}`, 'note > class__2027-01-08'],
  [`${message}calendar&id=${widgetSnapshotItemId('class')}${on(15)}`, 'note > class__2027-01-15'],
  [`${message}event&id=class`, 'note > class'],
  [`${message}event&id=7${on(9)}`, 'almanac 2027-01-09', 'note > almanac_detail 2027-01-09'],
  [`${message}event&id=999999${on(8)}`, 'almanac 2027-01-08', 'note > almanac_detail 2027-01-08'],
  [`${message}event&id=999999&year=2027&month=2&day=30`, 'almanac'],
  [`${message}birthday&id=mum`, 'note > special_day "mum"'],
  [`${message}countdown&id=mum`, 'note > special_days "countdown"'],
  [`${message}weather`, 'note > weather'],
  // New items
  [`${message}todo&action=create`, 'todo > new todo'],
  [`${message}note&action=create`, 'note > note "1"'],
  [`${message}record&action=create`, 'record > 新建追踪记录'],
  [`${message}birthday&action=create`, 'note > 新建生日'],
  [`${message}remember&action=create`, 'note > 新建纪念日'],
  [`${message}event&action=create`, 'note > new event'],
  [`${message}weather&action=create`, 'note > new event'],
  // What has no page yet, or is unknown
  ['cvcal://show/share', 'almanac'],
  ['cvcalendar://message', 'note'],
  ['https://example.com/?type=todo', 'note'],
];

test.each([
  ['on a wide window', false, true],
  ['on a phone', true, true],
  ['on a phone without 月历', true, false],
])('each link opens what it names %s', async (_, usePhoneLayout, hasAlmanac) => {
  // Takes 月历 off the bar. Links with a date then show `almanac_detail` over the open tab, while a
  // plain link to `almanac` still opens the tab.
  if (!hasAlmanac) services.get(appSettingsKey).change({ mobileNavTabs: ['todo', 'note'] });
  const home = new HomePageState({ services, tabs: tabPages, usePhoneLayout });
  home.attach(() => {});
  const router = new AppRouter(services, home);
  // Results are gathered first and compared at the end, so one wrong link does not hide the
  // others.
  const found: (readonly [string, string])[] = [];
  for (const [link] of table) {
    // Resets the tab and the day, but not what lies over the tabs: leaving that is up to the
    // router.
    home.selectTab('note');
    // Without this, the day chosen by an earlier link would turn up in the text of later ones.
    services.get(selectedDayKey).day = device.clock.today;
    await router.handleWidgetOpenUrl(link);
    found.push([link, inSight(home)]);
  }
  // A row with two columns expects the same on a phone without 月历, as `otherwise` then takes the
  // value of `opens`.
  const expected = table.map(([link, opens, otherwise = opens]) => [link, hasAlmanac ? opens : otherwise]);
  expect(found).toEqual(expected);

  // False lets the caller open a link elsewhere that leads nowhere in the app.
  await router.handleDeepLink('cvcal://show/countdown');
  // Taken while the result of the previous link is still in sight. A link without a target has to
  // leave that alone, unlike in `handleWidgetOpenUrl`, which would go to 月历.
  const before = inSight(home);
  // The elements are evaluated in order, so `inSight` looks after the link has been handled.
  expect([await router.handleDeepLink('cvcal://show/share'), inSight(home)]).toEqual([false, before]);
});
