import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { layOutMonth, type MonthLayout } from '../../month_grid/grid/month_layout.ts';
import { textMeasureKey } from '../../ui_common/text_measure/text_measure.ts';

interface WeekDaysLayout {
  /** The layout of a day, as in a narrow month however wide its column is. */
  readonly days: MonthLayout;
  readonly dayWidth: number;
  readonly height: number;
}

/** Room for the weekdays above the numbers, in pixels. */
const weekdayHeight = 20;
const widestDay = 96;
const week = { rowCount: 1, firstCell: 0, shown: { first: 0, last: 6 } };
const options = { showsWeekNumbers: false, showsHeader: false };

/** Lays out the row that names seven days: weekday, number and lunar day, one below the other. */
export function weekDaysLayout(columnWidth: number, services: Services): WeekDaysLayout {
  const text = services.get(textMeasureKey);
  const dayWidth = Math.min(columnWidth, widestDay * text.textScale);
  const page = { width: 7 * dayWidth, height: 400 };
  const days = layOutMonth(
    page,
    { ...week, month: week.shown, withItems: week.shown },
    services.get(appSettingsKey),
    text,
    options,
  );
  return { days, dayWidth, height: Math.ceil(weekdayHeight * text.textScale) + days.headHeight };
}
