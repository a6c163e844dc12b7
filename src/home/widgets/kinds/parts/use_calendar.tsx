import { appSettingsKey } from '../../../../app_state/settings/app_settings.ts';
import { DateTime } from '../../../../base/time/date_time.ts';
import { type DayLunarInfo, dayLabelsKey } from '../../../../calendar_core/festivals/day_labels.ts';
import { useService } from '../../../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../../../ui_common/state/use_notifier.tsx';

/** What the calendar says of a day, an `epochDay`. The view is drawn again when that may have changed. */
export function useDayInfo(): (day: number) => DayLunarInfo {
  const labels = useService(dayLabelsKey);
  const infoOf = (day: number) => labels.forDate(DateTime.ofEpochDay(day));
  // When days may be called otherwise, all of them are described anew.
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

/** Whether days of the neighbouring months are seen. */
export function useShowsOtherMonths(): boolean {
  const settings = useService(appSettingsKey);
  return useNotifier(settings.settingsChanges, () => settings.widgetsShowOtherMonth);
}
