/*
 * Holds the finer answers about a day and moves them to and from JSON. The constructor fills in
 * what is missing, copyWith makes a changed copy, and fromJson is where ranges are checked, with a
 * RefusedChangeError for a value that does not fit. What counts as unset differs by field: null
 * for some, 0 for others, and hasContent, isEmpty and toJson each depend on that difference.
 */
import { type Changes, changedFields } from '../../base/record/record_fields.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { RefusedChangeError } from '../../storage/refused_change_error.ts';
import { lastMinuteOfDay } from './cycle_settings.ts';
import { isIntegerWithin } from './cycle_values.ts';

/** All that the user may say of a day. Null for what was not filled in. */
interface DetailFields {
  /**
   * False is an answer, null is none.
   */
  readonly menstruating: boolean | null;
  readonly flowLevel: number | null;
  readonly painLevel: number | null;
  // The fields below are kept for versions that ask for them.
  readonly color: number;
  readonly mood: number;
  readonly discharge: number;
  /**
   * 0 is a valid minute here, so only null can mean unset.
   */
  readonly timeMinutes: number | null;
  readonly intimacy: boolean | null;
  readonly temperature: number | null;
  readonly weight: number | null;
}

export class CycleDayDetails implements DetailFields {
  readonly menstruating: boolean | null;
  readonly flowLevel: number | null;
  readonly painLevel: number | null;
  readonly color: number;
  readonly mood: number;
  readonly discharge: number;
  readonly timeMinutes: number | null;
  readonly intimacy: boolean | null;
  readonly temperature: number | null;
  readonly weight: number | null;

  /**
   * Takes the values unchecked. The ?? replaces null and undefined alone, so a given 0 or false
   * survives.
   */
  constructor(values: Partial<DetailFields> = {}) {
    this.menstruating = values.menstruating ?? null;
    this.flowLevel = values.flowLevel ?? null;
    this.painLevel = values.painLevel ?? null;
    this.color = values.color ?? 0;
    this.mood = values.mood ?? 0;
    this.discharge = values.discharge ?? 0;
    this.timeMinutes = values.timeMinutes ?? null;
    this.intimacy = values.intimacy ?? null;
    this.temperature = values.temperature ?? null;
    this.weight = values.weight ?? null;
  }

  copyWith(changes: Changes<DetailFields>): CycleDayDetails {
    return new CycleDayDetails(changedFields<DetailFields>(this, changes));
  }

  /** Whether more was noted than the answer to 这一天来月经了吗？ */
  get hasContent(): boolean {
    const { color, mood, discharge, flowLevel, painLevel } = this;
    // In these fields 0 and false are answers: a timeMinutes of 0 or an intimacy of false is
    // content, while a painLevel of 0 is not.
    const others = [this.timeMinutes, this.intimacy, this.temperature, this.weight];
    return (
      [color, mood, discharge, flowLevel, painLevel].some(Boolean) || others.some(other => other !== null)
    );
  }

  /**
   * An answer about the period, even false, is enough not to be empty. CycleDayRecord leaves empty
   * details out of its JSON, so a lone flowLevel of 0 is not written.
   */
  get isEmpty(): boolean {
    return !this.hasContent && this.menstruating === null;
  }

  toJson(): JsonObject {
    const filled = {
      time_minutes: this.timeMinutes,
      intimacy: this.intimacy,
      temperature: this.temperature,
      weight: this.weight,
      flow_level: this.flowLevel,
      pain_level: this.painLevel,
      menstruating: this.menstruating,
    };
    // The three choices are written even when 0, the others only when filled in. The filter
    // compares with null instead of testing for truth, which would lose a menstruating of false.
    return {
      color: this.color,
      mood: this.mood,
      discharge: this.discharge,
      ...Object.fromEntries(Object.entries(filled).filter(([, value]) => value !== null)),
    };
  }

  static fromJson(json: JsonObject): CycleDayDetails {
    const optional = <Value>(
      value: unknown,
      isValid: (value: unknown) => value is Value,
      message: string,
    ): Value | null => {
      // A missing key and a null read the same, which fits toJson leaving nulls out.
      if (value === undefined || value === null) return null;
      if (isValid(value)) return value;
      throw new RefusedChangeError(message);
    };
    const choice = '每日记录选项无效';
    const time = '记录时间或亲密记录无效';
    const measured = '请检查体温或体重数值';
    // The fields are read in this order, so with several invalid values the first one decides the
    // message.
    return new CycleDayDetails({
      menstruating: optional(json.menstruating, isBoolean, '当天经期状态无效'),
      timeMinutes: optional(json.time_minutes, integerTo(lastMinuteOfDay), time),
      intimacy: optional(json.intimacy, isBoolean, time),
      color: optional(json.color, integerTo(5), choice) ?? 0,
      mood: optional(json.mood, integerTo(5), choice) ?? 0,
      discharge: optional(json.discharge, integerTo(4), choice) ?? 0,
      temperature: optional(json.temperature, numberWithin(30, 45), measured),
      weight: optional(json.weight, numberWithin(1, 500), measured),
      flowLevel: optional(json.flow_level, integerTo(5), choice),
      painLevel: optional(json.pain_level, integerTo(5), choice),
    });
  }
}

function isBoolean(value: unknown): value is boolean {
  return typeof value === 'boolean';
}

/**
 * Builds the check for one field. Both 0 and the highest value are allowed.
 */
function integerTo(most: number) {
  return (value: unknown): value is number => isIntegerWithin(value, 0, most);
}

function numberWithin(least: number, most: number) {
  // Both ends are allowed. With 30 to 45, 36.5 passes and 365 does not; NaN fails the comparisons
  // and is refused.
  return (value: unknown): value is number => typeof value === 'number' && value >= least && value <= most;
}
