import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import type { TextMeasure } from '../../ui_common/text_measure/text_measure.ts';

/** The room that the texts of a day need, in pixels. */
export interface DayCellMetrics {
  readonly dayNumberLineHeight: number;
  readonly dayNumberWidth: number;
  readonly lunarLineHeight: number;
  /** The height of the texts where the number stands above the lunar day. */
  readonly stackedHeaderHeight: number;
}

export type DayTextSettings = Pick<AppSettings, 'dayFontSize' | 'lunarFontSize' | 'calendarFontWeightIndex'>;

/** The weight of day numbers; today's is one step heavier. */
export function dayNumberWeight(settings: DayTextSettings, stepsHeavier = 0): number {
  return 300 + 100 * Math.min(settings.calendarFontWeightIndex + stepsHeavier, 4);
}

export function dayCellMetrics(settings: DayTextSettings, text: TextMeasure): DayCellMetrics {
  const { dayFontSize, lunarFontSize } = settings;
  const numberWidth = text.width('88', dayFontSize, dayNumberWeight(settings, 1));
  // The heights of lines are those of the style sheet.
  const dayNumberLineHeight = Math.max(20, Math.ceil(1.25 * dayFontSize * text.textScale));
  const lunarLineHeight = Math.max(14, Math.ceil(1.1 * lunarFontSize * text.textScale));
  return {
    dayNumberLineHeight,
    dayNumberWidth: Math.ceil(numberWidth),
    lunarLineHeight,
    stackedHeaderHeight: Math.ceil(Math.max(numberWidth + 8, dayNumberLineHeight + lunarLineHeight + 2 + 8)),
  };
}
