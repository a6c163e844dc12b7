import { appSettingsKey } from '../../../../app_state/settings/app_settings.ts';
import { DateTime } from '../../../../base/time/date_time.ts';
import { type DayLunarInfo, dayLabelsKey } from '../../../../calendar_core/festivals/day_labels.ts';
import { useService } from '../../../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../../../ui_common/state/use_notifier.tsx';

/** What the calendar says of a day, given as `epochDay`. The view is drawn again when that may have changed. */
export function useDayInfo(): (day: number) => DayLunarInfo {
  const labels = useService(dayLabelsKey);
  const infoOf = (day: number) => labels.forDate(DateTime.ofEpochDay(day));
  // The labels build new objects for all days when one may be called otherwise, so a single day tells of that.
  useNotifier(labels.changes, () => infoOf(0));
  return infoOf;
}

export function useWeekStart(): number {
  const settings = useService(appSettingsKey);
  return useNotifier(settings.settingsChanges, () => settings.weekStart);
}

export function useMarksRoundDays(): boolean {
  const settings = useService(appSettingsKey);
  return useNotifier(settings.settingsChanges, () => settings.daySelectionShape === 'circle');
}

/** Whether the user wants to see the days of neighbouring months. */
export function useShowsOtherMonths(): boolean {
  const settings = useService(appSettingsKey);
  return useNotifier(settings.settingsChanges, () => settings.widgetsShowOtherMonth);
}
