import { type SettingName, type SettingValues, settingNames } from './settings_table.ts';

/** What other windows take over from the owner, as it is where the owner sends nothing that can be read. */
export const mirroredDefaults: Partial<SettingValues> = {
  enableTrayIcon: false,
  horizontalMenuBarCalendar: false,
  showMonthHeader: true,
  showTableBorder: true,
  autoScrollSnap: false,
  weekViewDoubleTapToCreate: true,
  weekViewShowDescription: false,
  weekViewShowLocation: true,
  weekViewShowTime: true,
  showWeeks: true,
  yearViewShowLunar: false,
  yearViewShowWorkBadges: true,
  showOtherMonthDates: false,
  enableMultiEventDots: false,
  calendarEventColorMode: 'soft',
  dimExpiredEvents: false,
  upcomingWidgetDays: 14,
  infoWidgetShowQuickActions: true,
  widgetHideEndedItems: true,
  widgetShowSeconds: false,
  showWeatherInCalendar: true,
  showSanfuShujiuInCalendar: true,
  showCompletedTodosInCalendar: true,
  trainTicketCalendarEnabled: false,
  trainTicketOnlyHoliday: true,
  trainTicketPresaleDays: 15,
  trainTicketFontSize: 'medium',
  customWeekStartDate: null,
  customWeekEndDate: null,
  weekendRestBigSmallWeekStartDate: null,
  enableAppNotifications: true,
  enableWeChatNotifications: false,
  enableEmailNotifications: false,
  imageThemeKey: 'none',
  showMobileAiButton: true,
};

/** Taken over as well; without a readable value they stay as they are. */
const keptSettings: readonly SettingName[] = [
  'weekViewAllDayAreaHeight',
  'weekStart',
  'weekendRestShowTypes',
  'dayFontSize',
  'lunarFontSize',
  'calendarFontWeightIndex',
  'themeMode',
  'colorPresetKey',
  'dateCardPriorityProgress',
  'daySelectionShape',
  'mobileNavTabs',
];

export const mirroredSettings = settingNames.filter(
  name => name in mirroredDefaults || keptSettings.includes(name),
);
