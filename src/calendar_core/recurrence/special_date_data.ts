import { SpecialEventType } from '../../app_state/enumerations.ts';
import { type Changes, changedFields, type FieldsOf } from '../../base/record/record_fields.ts';
import { decodeJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { isSet, parseInteger, readInteger, textForm } from '../../base/text/stored_values.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { LunarDate } from '../lunar/lunar_date.ts';

const firstBirthYear = 1901;

type SpecialDateFields = FieldsOf<SpecialDateData>;

/** What makes an item an anniversary, a birthday or a countdown, or ties it to the lunar calendar. */
export class SpecialDateData {
  readonly type: SpecialEventType;
  readonly isLunar: boolean;
  /** Whether the lunar month of the start, the end and the last repeat is a leap month. */
  readonly isLeapMonth: boolean;
  readonly endLeapMonth: boolean;
  readonly repeatEndLeapMonth: boolean;
  /** The year in which the day began, such as a year of birth; 0 when unknown. Ask the methods below about it. */
  readonly originYear: number;
  readonly lunarMonth: number | null;
  readonly lunarDay: number | null;
  readonly coverPresetKey: string | null;
  /** The milestone settings of an anniversary. */
  readonly anniversary: JsonObject | null;

  constructor(values: Changes<SpecialDateFields>) {
    const { type = 'none', originYear = 0 } = values;
    this.type = type;
    this.isLunar = values.isLunar ?? false;
    this.isLeapMonth = values.isLeapMonth ?? false;
    this.endLeapMonth = values.endLeapMonth ?? false;
    this.repeatEndLeapMonth = values.repeatEndLeapMonth ?? false;
    this.originYear = type === 'birthday' && originYear < firstBirthYear ? 0 : originYear;
    this.lunarMonth = values.lunarMonth ?? null;
    this.lunarDay = values.lunarDay ?? null;
    this.coverPresetKey = values.coverPresetKey ?? null;
    this.anniversary = values.anniversary ?? null;
  }

  copyWith(changes: Changes<SpecialDateFields>): SpecialDateData {
    return new SpecialDateData(changedFields<SpecialDateFields>(this, changes));
  }

  hasKnownOriginYear(currentYear: number): boolean {
    return this.type === 'birthday'
      ? isPlausibleBirthYear(this.originYear, currentYear)
      : this.originYear > 1;
  }

  /** The year to count from. A birth year still to come counts as unknown, but is kept: the clock may be wrong. */
  effectiveOriginYear(currentYear: number): number {
    return this.type !== 'birthday' || this.hasKnownOriginYear(currentYear) ? this.originYear : 0;
  }

  /** The lunar date of one occurrence. Its month and day differ from the first one's where a month is short. */
  forOccurrence(start: DateTime, end: DateTime | null): SpecialDateData {
    const lunarStart = this.isLunar ? LunarDate.fromSolar(start) : null;
    const lunarEnd = end && LunarDate.fromSolar(end);
    if (!lunarStart || (end && !lunarEnd)) return this;
    return this.copyWith({
      isLeapMonth: lunarStart.month < 0,
      endLeapMonth: lunarEnd ? lunarEnd.month < 0 : undefined,
      originYear: this.type === 'none' ? lunarStart.year : undefined,
      lunarMonth: Math.abs(lunarStart.month),
      lunarDay: lunarStart.day,
    });
  }

  toJson(): JsonObject {
    const { type, coverPresetKey, anniversary, ...fields } = this;
    return {
      type: SpecialEventType.indexOf(type),
      ...fields,
      ...(coverPresetKey !== null && { coverPresetKey }),
      ...(anniversary && { anniversary }),
    };
  }

  static fromJson(json: JsonObject): SpecialDateData {
    return new SpecialDateData({
      type: SpecialEventType.read(parseInteger(json.type)) ?? 'none',
      isLunar: isSet(json.isLunar),
      isLeapMonth: isSet(json.isLeapMonth),
      endLeapMonth: isSet(json.endLeapMonth),
      repeatEndLeapMonth: isSet(json.repeatEndLeapMonth),
      originYear: parseInteger(json.originYear) ?? 0,
      lunarMonth: readInteger(json.lunarMonth),
      lunarDay: readInteger(json.lunarDay),
      coverPresetKey: textForm(json.coverPresetKey),
      anniversary: decodeJsonObject(json.anniversary),
    });
  }
}

export function isPlausibleBirthYear(year: number, currentYear: number): boolean {
  return year >= firstBirthYear && year <= currentYear;
}
