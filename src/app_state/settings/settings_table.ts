import {
  AppThemeMode,
  CalendarEventColorMode,
  CalendarView,
  TodoBoardColumnSort,
  TodoBoardGroupBy,
  TodoBoardLayout,
  TodoGroupType,
  TodoPriority,
  TrainTicketFontSize,
} from '../enumerations.ts';
import { imageThemeKeys } from './image_theme_keys.ts';
import { defaultNavigationTabs, phoneTabs, startTab } from './navigation_tabs.ts';
import {
  day,
  decimal,
  filledText,
  flag,
  indexIn,
  jsonObject,
  jsonTexts,
  oneOf,
  type SettingForm,
  text,
  whole,
} from './setting_forms.ts';
import { readSyncSwitches } from './sync_switches.ts';
import { weekendRestTypes } from './weekend_rest.ts';
import { readWidgetAppearance } from './widget_appearance.ts';

export interface Setting<T> extends SettingForm<T> {
  readonly initial: T;
  /** The key in the preferences, where it is not the name of the setting. */
  readonly key?: string;
}

function setting<T>(form: SettingForm<T>, initial: NoInfer<T>, key?: string): Setting<T> {
  return { ...form, initial, ...(key !== undefined && { key }) };
}

function optional<T>(form: SettingForm<T>, key?: string): Setting<T | null> {
  const write = (value: T | null) => (value === null ? null : form.write(value));
  return setting<T | null>({ read: form.read, write }, null, key);
}

/** A day of the week, 1 Monday to 7 Sunday. Some files have 0 for Sunday. */
const weekday: SettingForm<number> = {
  ...whole(1, 7),
  read: stored => whole(1, 7).read(stored === 0 ? 7 : stored),
};

/** Settings that the calendar's views draw; these are built anew after a change. */
export const calendarDisplaySettings = {
  showMonthHeader: setting(flag, true),
  showTableBorder: setting(flag, true),
  showWeeks: setting(flag, true),
  /** 1 Monday to 7 Sunday. */
  weekStart: setting(weekday, 1),
  customWeekStartDate: optional(day),
  customWeekEndDate: optional(day),
  showOtherMonthDates: setting(flag, false),
  enableMultiEventDots: setting(flag, false),
  dimExpiredEvents: setting(flag, false),
  calendarEventColorMode: setting(indexIn(CalendarEventColorMode), 'soft'),
  showWeatherInCalendar: setting(flag, false),
  showSanfuShujiuInCalendar: setting(flag, true),
  showCompletedTodosInCalendar: setting(flag, true),
  weekendRestShowTypes: setting(weekendRestTypes, []),
  weekendRestBigSmallWeekStartDate: optional(day),
  daySelectionShape: setting(oneOf(['circle', 'roundedRect']), 'circle'),
  dayFontSize: setting(decimal(), 16),
  lunarFontSize: setting(decimal(), 11),
  calendarFontWeightIndex: setting(whole(0, 4), 2),
  weekViewShowDescription: setting(flag, false),
  weekViewShowLocation: setting(flag, true),
  weekViewShowTime: setting(flag, true),
  yearViewShowLunar: setting(flag, false),
  yearViewShowWorkBadges: setting(flag, true),
  trainTicketCalendarEnabled: setting(flag, false),
  trainTicketOnlyHoliday: setting(flag, true),
  trainTicketPresaleDays: setting(whole(1, 60), 15),
  trainTicketFontSize: setting(indexIn(TrainTicketFontSize), 'medium'),
};

/** Settings of the look. An image theme brings its own preset and mode: choosing one of those by hand ends it. */
export const appearanceSettings = {
  themeMode: setting(indexIn(AppThemeMode), 'system'),
  colorPresetKey: setting(filledText, 'default'),
  imageThemeKey: setting(oneOf(['none', ...imageThemeKeys]), 'none'),
};

export const syncSettings = {
  enableCloudSync: setting(flag, true),
  cloudSyncModules: setting(jsonObject(readSyncSwitches), {}, 'cloudSyncModulesV1'),
};

/** Other settings that something on the screen shows. */
export const shownSettings = {
  /** Whether reminders may ring until they are stopped. */
  continuousReminders: setting(flag, false, 'reminder.continuous'),
  reminderMode: setting(oneOf(['notification', 'alarm']), 'notification', 'reminder.mode'),
  reminderSound: setting(
    oneOf(['default', 'none', 'gentle', 'clear', 'urgent', 'custom']),
    'default',
    'reminder.sound',
  ),
  reminderCustomName: optional(text, 'reminder.customName'),
  reminderCustomFile: optional(text, 'reminder.customFile'),
  enableAppNotifications: setting(flag, true),
  /**
   * Whether reminders ring while no window is open. Null until the user has been asked. The host reads it when the last
   * window closes.
   */
  ringsInBackground: optional(flag, 'reminder.background'),
  dateCardPriorityProgress: setting(oneOf(['day', 'week', 'month', 'year', 'life']), 'year'),
  mobileNavTabs: setting(phoneTabs, defaultNavigationTabs),
  showMobileAiButton: setting(flag, true),
  todoItemTitleLines: setting(oneOf(['1', '2', 'full']), '2'),
  todoExpandSubtasksDefault: setting(flag, true),
  /** Also shown by the bar for new todos, unlike the other choices that forms remember. */
  formTagsMode: setting(text, '__last__'),
  noteSortMode: setting(oneOf(['updatedAt', 'createdAt', 'title']), 'updatedAt'),
  notePreviewLines: setting(whole(), 2),
  noteDisplayMode: setting(oneOf(['list', 'grid']), 'list'),
  noteListTitleOnly: setting(flag, false),
  recordDisplayMode: setting(oneOf(['list', 'grid']), 'list'),
  courseViewShowWeekends: setting(flag, true),
  courseViewShowTeacher: setting(flag, true),
  courseViewShowLocation: setting(flag, true),
  courseViewShowNotes: setting(flag, false),
  upcomingWidgetDays: setting(whole(1, 30), 14),
  infoWidgetShowQuickActions: setting(flag, true),
  widgetHideEndedItems: setting(flag, true),
  widgetShowSeconds: setting(flag, false),
  widgetAppearance: setting(
    jsonObject(readWidgetAppearance),
    { theme: 'system', opacity: 1 },
    'widgetAppearanceConfigs',
  ),
};

/** Settings that are read where they are needed, so that nobody is told of a change. */
const quietSettings = {
  // Desktop
  enableTrayIcon: setting(flag, true),
  calendarSidebarWidth: setting(decimal(200, 320), 200),
  calendarView: setting(oneOf(CalendarView.values), 'month', 'calendar_view_cache'),
  todoSidebarWidth: setting(decimal(220, 360), 220),

  // Use
  hapticFeedbackEnabled: setting(flag, true),
  datePickerStyle: setting(oneOf(['dropdown', 'calendar']), 'dropdown'),
  autoScrollSnap: setting(flag, false),
  weekViewDoubleTapToCreate: setting(flag, true),
  weekViewAllDayAreaHeight: setting(decimal(42, 180), 54),

  /** Whether certificates of calendar servers in the private network are trusted. */
  trustPrivateNetworkCertificates: setting(flag, false),

  // Notifications and what the assistant watches
  enableWeChatNotifications: setting(flag, false),
  enableEmailNotifications: setting(flag, false),
  autoWatchClipboard: setting(flag, false),
  aiSmartDateParseEnabled: setting(flag, true),
  aiStripDateFromTitle: setting(flag, true),
  defaultAIGenCategoryId: optional(text),

  // Todos
  todoCompletionSoundEnabled: setting(flag, true),
  todoCompletionSound: setting(
    oneOf(['ding', 'success', 'click', 'correct', 'notification', 'none', 'custom']),
    'ding',
  ),
  todoCustomSortEnabled: setting(flag, false),
  welcomeTipsShown: setting(flag, false),
  todoGroupType: setting(oneOf(TodoGroupType.values), 'priority', 'todo_group_type_cache'),
  todoBoardGroupBy: setting(oneOf(TodoBoardGroupBy.values), 'list', 'todo_board_group_by_cache'),
  todoBoardLayout: setting(oneOf(TodoBoardLayout.values), 'lane', 'todo_board_layout_cache'),
  todoBoardColumnSort: setting(oneOf(TodoBoardColumnSort.values), 'manual', 'todo_board_column_sort_cache'),
  todoView: setting(text, '', 'todo_view_cache'),
  todoTagMatchAll: setting(flag, true, 'todo_tag_match_all'),

  // Notes and trackers
  noteBrowserListWidth: setting(decimal(200, 4096), 420),
  recordDefaultChartType: setting(oneOf(['line', 'bar']), 'line'),
  recordListWidth: setting(decimal(0, 800), 420),
  recordListCollapsed: setting(flag, false),
  recordHeatmapExpanded: setting(flag, true),
  specialDayListWidth: setting(decimal(0, 800), 380),
  courseDesktopGridZoom: setting(decimal(0.55, 2.8), 1),
  courseMobileGridZoom: setting(decimal(0.55, 2.8), 1),
  courseEducationStage: setting(
    oneOf(['primary', 'middle', 'high', 'university']),
    'university',
    'course_last_education_stage',
  ),

  // The tab at the next start: "__last__" or a tab's id
  homeTabMode: setting(startTab, '__last__'),
  lastMobileTabId: setting(text, 'almanac'),
  lastDesktopTabId: setting(text, 'calendar'),
  homeTabCache: setting(whole(), 0, 'home_tab_cache'),
  formerTabsReplaced: setting(flag, false),

  // New items: "__last__" in a mode stands for the choice that is remembered beside it
  formAllDayMode: setting(oneOf(['__last__', 'true', 'false']), '__last__'),
  lastAllDaySelection: setting(flag, false),
  formReminderMode: setting(text, '__last__'),
  lastReminderMinutesNormal: optional(whole()),
  lastReminderMinutesFullDay: optional(whole()),
  formReminderModeAllDay: setting(text, '__last__'),
  lastAllDayReminderDaysBefore: optional(whole()),
  allDayReminderHour: setting(whole(0, 23), 9),
  defaultEventCalendarId: setting(text, '__last_used__'),
  lastEventCategoryId: setting(text, 'default_category_none'),
  formPriorityMode: setting(text, '__last__'),
  lastTodoPriority: setting(indexIn(TodoPriority), 'none'),
  lastTodoTagIds: setting(jsonTexts, []),
  formListMode: setting(text, '__last__'),
  lastTodoListId: setting(text, 'inbox'),
  lastTodoHasTime: setting(flag, false),
};

const settings = {
  ...calendarDisplaySettings,
  ...appearanceSettings,
  ...syncSettings,
  ...shownSettings,
  ...quietSettings,
};

export type SettingName = keyof typeof settings;
export type SettingValues = {
  [Name in SettingName]: (typeof settings)[Name] extends Setting<infer T> ? T : never;
};

export const settingsTable: { readonly [Name in SettingName]: Setting<SettingValues[Name]> } = settings;

export const settingNames = Object.keys(settings) as SettingName[];
