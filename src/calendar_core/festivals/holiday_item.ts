import { HolidayType } from '../../app_state/enumerations.ts';
import type { StoredForm } from '../../base/record/record_fields.ts';
import type { SqlRow, SqlValue } from '../../platform/sqlite.ts';

export interface HolidayValues {
  /** The number in the table; 0 until the holiday is stored. */
  readonly id: number;
  readonly type: HolidayType;
  readonly name: string;
  /** The name in calendar cells. */
  readonly shortName: string;
  /**
   * What the three numbers say depends on the type: a solar or lunar month and day every year, or one day of one year
   * to remember. `variation` has three kinds:
   * - a weekday of a month: that month as `year`, which of them as `month` (-1 the last one), the weekday as `day`
   * - a solar term: -1 春分, -2 秋分 or -3 清明 as `year`; -1 the day before it, 0 the day itself or n as `month` for the
   *   nth weekday `day` after it
   * - Easter: 0 as `year`
   */
  readonly year: number;
  readonly month: number;
  /** Weekdays are 0 Sunday to 6 Saturday; 7 is Sunday too. */
  readonly day: number;
  /** From 0 to 10. Of several holidays on one day, its cell shows the one with the highest priority. */
  readonly priority: number;
  /** Whether the holiday is on the calendar. */
  readonly enable: boolean;
  /** Whether the holiday comes before all that have no star. */
  readonly isStar: boolean;
}

/** `lunar` repeats what the type says, for earlier versions. */
export type HolidayRow = StoredForm<HolidayValues & { readonly lunar: boolean }, 'id', SqlValue>;

export type HolidayChanges = Partial<Omit<HolidayValues, 'id'>>;

/** A festival or another day to remember. Most return every year. */
export class HolidayItem implements HolidayValues {
  readonly id: number;
  readonly type: HolidayType;
  readonly name: string;
  readonly shortName: string;
  readonly year: number;
  readonly month: number;
  readonly day: number;
  readonly priority: number;
  readonly enable: boolean;
  readonly isStar: boolean;

  constructor(values: Partial<HolidayValues>) {
    this.id = values.id ?? 0;
    this.type = values.type ?? 'solar';
    this.name = values.name ?? '';
    this.shortName = values.shortName ?? '';
    this.year = values.year ?? 0;
    this.month = values.month ?? 0;
    this.day = values.day ?? 0;
    this.priority = values.priority ?? 0;
    this.enable = values.enable ?? false;
    this.isStar = values.isStar ?? false;
  }

  copyWith(values: Partial<HolidayValues>): HolidayItem {
    return new HolidayItem({ ...this, ...values });
  }

  /** Reads a holiday. Fails when its type is unknown. */
  static fromRow(row: SqlRow): HolidayItem {
    const type = HolidayType.read(row.holiday_type);
    if (!type) throw new TypeError('A festival needs a type');
    const stored: HolidayValues = {
      id: whole(row.id),
      type,
      name: text(row.name),
      shortName: text(row.short_name),
      year: whole(row.year),
      month: whole(row.month),
      day: whole(row.day),
      priority: whole(row.priority),
      enable: row.enable === 1,
      isStar: row.is_star === 1,
    };
    return new HolidayItem(stored);
  }

  /** All but the id, which the table gives. */
  toRow(): HolidayRow {
    return {
      type: HolidayType.indexOf(this.type),
      name: this.name,
      shortName: this.shortName,
      year: this.year,
      month: this.month,
      day: this.day,
      lunar: Number(this.type === 'lunar'),
      priority: this.priority,
      enable: Number(this.enable),
      isStar: Number(this.isStar),
    };
  }
}

function whole(value: unknown): number {
  return typeof value === 'number' ? Math.trunc(value) : 0;
}

function text(value: unknown): string {
  return value == null ? '' : String(value);
}
