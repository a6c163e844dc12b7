import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { ClipboardOffers } from '../../ai/offers/clipboard_offers.ts';
import { HomePageState } from '../../app/shell/home_page.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import { Services } from '../../app_state/services.ts';
import { type AppSettings, appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { SettingValues } from '../../app_state/settings/settings_table.ts';
import { soundsKey } from '../../app_state/sounds.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import type { Clock } from '../../base/time/clock.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { microsPerHour, microsPerMinute } from '../../base/time/duration.ts';
import { weekNumberLabel } from '../../calendar_core/days/weeks.ts';
import { dayLabelsKey } from '../../calendar_core/festivals/day_labels.ts';
import { type FormDates, noDates } from '../../calendar_core/typed_dates/form_dates.ts';
import { YearDaysState } from '../../calendar_ui/year/year_days.ts';
import { EventFormState } from '../../editing/event/event_form.ts';
import { TodoFormState } from '../../editing/todo/todo_form.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { SmartDateTextController } from '../../form_parts/typed_dates/smart_date_text_controller.ts';
import { MonthBarsState } from '../../month_grid/bars/month_bars.ts';
import { dayMarkSourcesKey } from '../../month_grid/cell/day_marks.ts';
import { dotsOfDays } from '../../month_grid/grid/day_items.ts';
import {
  layOutMonth,
  monthHeaderHeight,
  monthPageDays,
  weekNumberWidth,
} from '../../month_grid/grid/month_layout.ts';
import { Note } from '../../notes/store/note.ts';
import { noteManagerKey } from '../../notes/store/note_manager.ts';
import { playCompletionSound } from '../../reminders/sounds/completion_sound.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import { TodoRowState } from '../../todos/row/todo_row.ts';
import { DateDetailsState } from '../../tools/day/date_details.ts';
import { TrackerListState } from '../../trackers/list/tracker_list.ts';
import { TrackerStatsState } from '../../trackers/stats/tracker_stats.ts';
import { PlainTextMeasure } from '../../ui_common/text_measure/plain_text_measure.ts';
import { CityWeather, DayForecast } from '../../weather/service/city_weather.ts';
import { storedWeather } from '../../weather/service/known_weather.ts';
import { setPresetTags } from './preset_tags.ts';
import { setWeekCountEnd, setWeekCountStart, setWeekendRest, setWeekendRestType } from './week_settings.ts';

const today = DateTime.wall(2027, 1, 6, 10);
const tomorrow = today.addDays(1);

interface Row {
  readonly title: string;
  readonly change: Partial<SettingValues> | ((settings: AppSettings) => void);
  /** What the user sees of the setting, before and after the change. */
  readonly seen: (services: Services, settings: AppSettings) => unknown;
  readonly values: readonly [unknown, unknown];
}

const month = (settings: AppSettings) => monthPageDays(today.with({ day: 1 }), settings);
const monthLayout = (settings: AppSettings) =>
  layOutMonth({ width: 700, height: 600 }, month(settings), settings, new PlainTextMeasure());
const badge = (services: Services, day: number) =>
  services.get(dayLabelsKey).forDate(DateTime.wall(2027, 1, day)).badge;
/** The form of an event that begins at an hour. */
const eventForm = (services: Services) => {
  const form = new EventFormState(services, { start: tomorrow });
  if (form.section.dates.allDay) form.section.setAllDay(false);
  return form;
};
const todoForm = (services: Services) => new TodoFormState(services, {});
const todoRow = (services: Services) =>
  new TodoRowState({ services, todo: new TodoItem({}), unfolded: new Map(), timeOnlyToday: false });
const itemsOf = (services: Services, day: DateTime) =>
  services.get(agendaItemsKey).placedEntriesOfRange(day, day);
const heard = (services: Services, isSample = false) => {
  const play = vi.fn(() => () => {});
  const withSpeaker = new Services(services).provide(soundsKey, {
    isMuted: new ValueNotifier(false),
    prepare: async () => true,
    play,
  });
  playCompletionSound(withSpeaker, { isSample });
  return play.mock.calls.map(call => /(\w+)\.ogg/.exec(String(call))?.[1]);
};
/** What the app understands of a typed title. */
const typed = (services: Services, settings: AppSettings) => {
  let dates: FormDates = noDates;
  const title = new SmartDateTextController({
    clock: services.get(deviceKey).clock,
    settings,
    dates: () => dates,
    onRecognised(recognised) {
      dates = recognised;
    },
  });
  title.onTextChanged('明天晚上8点开会');
  return { title: title.parsedInputTitle(), hour: dates.start?.hour };
};
const allDayReminder = (services: Services) => {
  const { section } = eventForm(services);
  section.setAllDay(true);
  const { type, offset = 0 } = section.reminders[0]?.trigger ?? {};
  return type === 'afterStart' ? offset / microsPerHour : -offset / microsPerHour;
};

/** The weather as it was stored before the app was started. */
const weatherAt = ({ instant }: Clock) => {
  const day = new DayForecast({ date: today.formatDateKey(), wea: '多云', tem1: '12', tem2: '3' });
  const weather = new CityWeather('上海', '', '', [day]);
  return storedWeather({ weather, key: 'id:1', fetchedAt: instant });
};

const rows: readonly Row[] = [
  {
    title: '日期卡片显示进度',
    change: { dateCardPriorityProgress: 'month' },
    seen(services) {
      const details = new DateDetailsState({ services, date: today });
      return [...details.progressAt(details.dayIndex).keys()][0];
    },
    values: ['year', 'month'],
  },
  {
    title: '启动页面',
    change: { homeTabMode: 'note' },
    seen: services => new HomePageState({ services, tabs: new Map(), usePhoneLayout: false }).currentTabId,
    values: ['calendar', 'note'],
  },
  {
    title: '全天状态',
    change: { formAllDayMode: 'true' },
    seen: services => new EventFormState(services, {}).section.dates.allDay,
    values: [false, true],
  },

  {
    title: '日期选中形状',
    change: { daySelectionShape: 'roundedRect' },
    seen: (_, settings) => monthLayout(settings).markerRadius === '50%',
    values: [true, false],
  },
  {
    title: '日程块配色',
    change: { calendarEventColorMode: 'solid' },
    seen: (services, settings) =>
      new MonthBarsState({ settings, clock: services.get(deviceKey).clock, ticker: services.get(tickerKey) })
        .colorMode,
    values: ['soft', 'solid'],
  },
  {
    title: '日期字号',
    change: { dayFontSize: 20 },
    seen: (_, settings) => monthLayout(settings).dayFontSize,
    values: [16, 20],
  },
  {
    title: '农历字号',
    change: { lunarFontSize: 9 },
    seen: (_, settings) => monthLayout(settings).lunarFontSize,
    values: [11, 9],
  },
  {
    title: '日历字体粗细',
    change: { calendarFontWeightIndex: 0 },
    seen: (_, settings) => monthLayout(settings).dayWeight,
    values: [500, 300],
  },

  {
    title: '显示天气',
    change: { showWeatherInCalendar: true },
    seen: services => services.get(dayMarkSourcesKey).marksOf(today).weather?.text,
    values: [undefined, '多云 3° ~ 12°'],
  },
  {
    title: '显示月份',
    change: { showMonthHeader: false },
    seen: (_, settings) => monthHeaderHeight(settings),
    values: [48, 12],
  },
  {
    title: '显示格线',
    change: { showTableBorder: false },
    seen: (_, settings) => monthLayout(settings).lines,
    values: ['days', 'weeks'],
  },
  {
    title: '显示其他月日期',
    change: { showOtherMonthDates: true },
    seen: (_, settings) => month(settings).shown.first < month(settings).month.first,
    values: [false, true],
  },
  {
    title: '显示三伏三九',
    change: { showSanfuShujiuInCalendar: false },
    seen: services => services.get(dayLabelsKey).forDate(DateTime.wall(2027, 1, 9)).label,
    values: ['冬三九', '初二'],
  },
  {
    title: '显示多个事件圆点',
    change: { enableMultiEventDots: true },
    seen(services, settings) {
      const day = tomorrow.epochDay;
      const items = itemsOf(services, tomorrow);
      return dotsOfDays(items, { first: day, last: day }, settings).get(day)?.length;
    },
    values: [0, 1],
  },
  {
    title: '显示已完成待办',
    change: { showCompletedTodosInCalendar: false },
    seen: services => itemsOf(services, today).length,
    values: [1, 0],
  },
  {
    title: '淡化过期日程',
    change: { dimExpiredEvents: true },
    seen(services, settings) {
      const { clock } = services.get(deviceKey);
      const bars = new MonthBarsState({ settings, clock, ticker: services.get(tickerKey) });
      return bars.isDimmed({ start: today.addDays(-1), end: null, allDay: false });
    },
    values: [false, true],
  },
  {
    title: '年视图显示农历',
    change: { yearViewShowLunar: true },
    seen: services => new YearDaysState({ services, year: 2027, filter: {} }).marks.size,
    values: [1, 0],
  },
  {
    title: '显示周数',
    change: { showWeeks: false },
    seen: (_, settings) => weekNumberWidth(1000, settings),
    values: [30, 0],
  },
  {
    title: '自定义周数起始日期',
    change: settings => setWeekCountStart(settings, DateTime.wall(2026, 9, 1)),
    seen: (_, settings) => weekNumberLabel(DateTime.wall(2026, 9, 8), settings),
    values: ['37', '2'],
  },
  {
    title: '自定义周数结束日期',
    change: settings => setWeekCountEnd(settings, DateTime.wall(2026, 12, 31)),
    seen: (_, settings) => weekNumberLabel(tomorrow, settings),
    values: ['19', ''],
  },
  {
    title: '周末显示休',
    change: settings => setWeekendRest(settings, true),
    seen: services => badge(services, 17),
    values: ['', '休'],
  },
  {
    title: '周六显示休',
    change: settings => setWeekendRestType(settings, 1, false, today),
    seen: services => badge(services, 16),
    values: ['休', ''],
  },
  {
    title: '单双周',
    change: settings => setWeekendRestType(settings, 3, true, today),
    seen: services => badge(services, 9),
    values: ['', '休'],
  },
  {
    title: '每周起始日',
    change: { weekStart: 7 },
    seen: (_, settings) => DateTime.ofEpochDay(month(settings).firstCell).weekday,
    values: [1, 7],
  },
  {
    title: '日程分类',
    change: { defaultEventCalendarId: 'default_category_work' },
    seen: services => eventForm(services).categoryId,
    values: ['default_category_none', 'default_category_work'],
  },

  {
    title: '默认展开子任务',
    change: { todoExpandSubtasksDefault: false },
    seen: services => todoRow(services).isUnfolded,
    values: [true, false],
  },
  {
    title: '完成提示音',
    change: { todoCompletionSoundEnabled: false },
    seen: services => heard(services),
    values: [['ding'], []],
  },
  {
    title: '提示音样式',
    change: { todoCompletionSound: 'click' },
    seen: services => heard(services, true),
    values: [['ding'], ['click']],
  },
  {
    title: '标题显示行数',
    change: { todoItemTitleLines: '1' },
    seen: services => todoRow(services).titleLines,
    values: [2, 1],
  },
  {
    title: '待办优先级',
    change: { formPriorityMode: '3' },
    seen: services => todoForm(services).priority,
    values: ['none', 'high'],
  },
  {
    title: '待办标签',
    change: settings => setPresetTags(settings, ['default_tag_work']),
    seen: services => todoForm(services).tagIds,
    values: [[], ['default_tag_work']],
  },
  {
    title: '待办清单',
    change: { formListMode: 'work' },
    seen: services => todoForm(services).listId,
    values: ['inbox', 'work'],
  },

  {
    title: '排序方式',
    change: { noteSortMode: 'title' },
    seen: services => services.get(noteManagerKey).notes.map(({ title }) => title),
    values: [
      ['b', 'a'],
      ['a', 'b'],
    ],
  },
  {
    title: '显示模式',
    change: { recordDisplayMode: 'grid' },
    seen: services => new TrackerListState({ services, isSinglePane: false }).isGrid,
    values: [false, true],
  },
  {
    title: '默认图表类型',
    change: { recordDefaultChartType: 'bar' },
    seen: services => new TrackerStatsState({ services, name: '' }).chartType,
    values: ['line', 'bar'],
  },

  {
    title: '移除文本中的日期',
    change: { aiStripDateFromTitle: false },
    seen: (services, settings) => typed(services, settings).title,
    values: ['开会', '明天晚上8点开会'],
  },
  {
    title: '智能识别输入的日期',
    change: { aiSmartDateParseEnabled: false },
    seen: (services, settings) => typed(services, settings).hour,
    values: [20, undefined],
  },
  {
    title: '自动监听剪贴板',
    change: { autoWatchClipboard: true },
    seen(services) {
      const read = vi.spyOn(services.get(deviceKey).clipboard, 'read');
      void new ClipboardOffers(services).offerInPanel(() => '');
      return read.mock.calls.splice(0).length;
    },
    values: [0, 1],
  },

  {
    title: '普通事件提醒',
    change: { formReminderMode: '90' },
    seen: services => (eventForm(services).section.reminders[0]?.trigger.offset ?? 0) / microsPerMinute,
    values: [10, 90],
  },
  {
    title: '全天事件提醒',
    change: { formReminderModeAllDay: '1d' },
    seen: services => allDayReminder(services) < 0,
    values: [false, true],
  },
  {
    title: '全天事件提醒时间',
    change: { allDayReminderHour: 7 },
    seen: services => (24 + allDayReminder(services)) % 24,
    values: [9, 7],
  },
];

test('each row takes effect where it belongs, and still does after a restart', async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  let device = await createTestDevice({ now: today });
  await device.preferences.write({ weather_saved_cities_v2: '[{"id":"1"}]', ...weatherAt(device.clock) });
  let services = await startServices(device);
  await services.get(eventManagerKey).addEvent(new CalendarEvent({ title: '体检', start: tomorrow }));
  await services
    .get(todoManagerKey)
    .addTodo(new TodoItem({ title: '还书', start: today, isCompleted: true }));
  for (const title of ['a', 'b']) await services.get(noteManagerKey).createNote(new Note({ title }));

  const settings = services.get(appSettingsKey);
  for (const { title, change, seen, values } of rows) {
    const before = seen(services, settings);
    if (typeof change === 'function') change(settings);
    else settings.change(change);
    expect([before, seen(services, settings)], title).toEqual(values);
  }

  await settings.saveAllSettings();
  device = await device.reopen();
  services = await startServices(device);
  const seenNow = rows.map(({ title, seen }) => [title, seen(services, services.get(appSettingsKey))]);
  expect(seenNow).toEqual(rows.map(({ title, values }) => [title, values[1]]));
  await device.dispose();
});
