import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import type { UsageParameters } from '../../app_state/usage_events.ts';

/** The settings that are reported: choices out of lists, and switches, but nothing that the user has written. */
export function settingsSnapshot(settings: AppSettings): UsageParameters {
  return {
    theme: settings.themeMode,
    color_preset: settings.colorPresetKey,
    week_start: settings.weekStart,
    show_weather: settings.showWeatherInCalendar,
    show_week_numbers: settings.showWeeks,
    cloud_sync: settings.enableCloudSync,
    notifications: settings.enableAppNotifications,
    tray_icon: settings.enableTrayIcon,
    todo_group: settings.todoGroupType,
    note_display_mode: settings.noteDisplayMode,
    haptic_feedback: settings.hapticFeedbackEnabled,
    ai_smart_date: settings.aiSmartDateParseEnabled,
    home_tab_mode: settings.homeTabMode,
  };
}
