import type { DayLunarInfo } from '../../calendar_core/festivals/day_labels.ts';
import type { DayMarks } from './day_marks.ts';

/** Makes single days stand out. Colours as style sheets take them. */
export interface DayCellStyle {
  readonly fill?: string | undefined;
  /** In pixels, or each corner as style sheets take it. */
  readonly radius?: number | string | undefined;
  /** In place of 休 or 班. */
  readonly mark?: string | undefined;
  readonly markFill?: string | undefined;
  readonly markColor?: string | undefined;
}

/** All that is drawn of a day. */
export interface DayCell {
  readonly info: DayLunarInfo;
  readonly isToday: boolean;
  /** Undefined where no day can be chosen. */
  readonly isSelected: boolean | undefined;
  /** The one that the Tab key finds. */
  readonly isTabStop: boolean;
  readonly isDimmed: boolean;
  /** Those who cannot see them hear how many there are. */
  readonly itemCount: number;
  /** For its items: their colours, or one grey dot without any. Null for no dots. */
  readonly dots: readonly string[] | null;
  readonly marks: DayMarks;
  /** "6月", where the months need telling apart. */
  readonly monthChip: string;
  readonly style: DayCellStyle | undefined;
}
