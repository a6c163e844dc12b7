import type { DayLunarInfo } from '../../calendar_core/festivals/day_labels.ts';
import type { DayMarks } from './day_marks.ts';

/** Makes single days stand out. Colours as style sheets take them. */
export interface DayCellStyle {
  readonly fill?: string | undefined;
  /** The radius of the corners, in pixels or each corner as style sheets take it. */
  readonly radius?: number | string | undefined;
  /** A mark in place of 休 or 班. */
  readonly mark?: string | undefined;
  readonly markFill?: string | undefined;
  readonly markColor?: string | undefined;
}

/** All that is drawn of a day. */
export interface DayCell {
  readonly info: DayLunarInfo;
  readonly isToday: boolean;
  /** Whether the day is chosen. Undefined where no day can be. */
  readonly isSelected: boolean | undefined;
  /** Whether the Tab key finds this day. */
  readonly isTabStop: boolean;
  readonly isDimmed: boolean;
  /** How many items there are, for those who cannot see them. */
  readonly itemCount: number;
  /** The colours of the dots that stand for the items. Empty: a single grey dot. Null: no dots. */
  readonly dots: readonly string[] | null;
  readonly marks: DayMarks;
  /** The name of the month, "6月", where the months need telling apart. */
  readonly monthChip: string;
  readonly style: DayCellStyle | undefined;
}
