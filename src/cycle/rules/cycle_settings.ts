/*
 * Holds the usual lengths, the pause switch and the shared reminder rule as one immutable value,
 * and turns it into stored JSON and back. Reading is strict: a value of the wrong type or out of
 * range throws instead of falling back to a default. The reminder fields travel as a group,
 * written when there is a rule id and read when its key is present. The ranges are exported
 * because the estimates and the statistics measure recorded cycles by them too.
 */
import { type Changes, changedFields, type FieldsOf } from '../../base/record/record_fields.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { RefusedChangeError } from '../../storage/refused_change_error.ts';
import { cycleIdentity, isIntegerWithin } from './cycle_values.ts';

type SettingsFields = FieldsOf<CycleSettings>;

/**
 * Both ends are included. Recorded cycles are judged by this as well: in the estimate 14 days make
 * the records incomplete, while 91 count as a gap after which counting starts anew.
 */
export const cycleLengthRange = { least: 15, most: 90 };
export const periodLengthRange = { least: 1, most: 30 };
export const reminderDaysRange = { least: 0, most: 7 };
/**
 * 23:59 in minutes after midnight: 24 * 60 - 1.
 */
export const lastMinuteOfDay = 1439;

/** What the user says of the usual cycle, and the rule of the reminder that all devices of an account share. */
export class CycleSettings {
  readonly cycleLength: number;
  readonly periodLength: number;
  readonly predictionPaused: boolean;
  /**
   * The id of the rule. Empty until the user has changed the reminder: the four fields that follow count only with it.
   */
  readonly reminderRuleId: string;
  /** The zone by whose clocks the reminder rings. */
  readonly reminderTimezone: string;
  readonly remindersEnabled: boolean;
  readonly reminderDays: number;
  readonly reminderMinutes: number;

  /**
   * Fields that are left out or null get their defaults; 540 minutes is 9:00. Ranges are not
   * checked here but in `fromJson`.
   */
  constructor(values: Changes<SettingsFields> = {}) {
    this.cycleLength = values.cycleLength ?? 28;
    this.periodLength = values.periodLength ?? 5;
    this.predictionPaused = values.predictionPaused ?? false;
    this.reminderRuleId = values.reminderRuleId ?? '';
    this.reminderTimezone = values.reminderTimezone ?? '';
    this.remindersEnabled = values.remindersEnabled ?? false;
    this.reminderDays = values.reminderDays ?? 2;
    this.reminderMinutes = values.reminderMinutes ?? 540;
  }

  copyWith(changes: Changes<SettingsFields>): CycleSettings {
    return new CycleSettings(changedFields<SettingsFields>(this, changes));
  }

  toJson(): JsonObject {
    const rule = {
      reminder_rule_id: this.reminderRuleId,
      reminder_timezone: this.reminderTimezone,
      reminders_enabled: this.remindersEnabled,
      reminder_days: this.reminderDays,
      reminder_minutes: this.reminderMinutes,
    };
    // Without a rule id the spread of `false` adds nothing, so none of the five reminder keys is
    // written. `fromJson` depends on that, since it goes by the presence of the key.
    return {
      ...cycleIdentity('settings', 'default'),
      cycle_length: this.cycleLength,
      period_length: this.periodLength,
      prediction_paused: this.predictionPaused,
      ...(this.reminderRuleId !== '' && rule),
    };
  }

  static fromJson(json: JsonObject): CycleSettings {
    const { cycle_length: cycleLength, period_length: periodLength, prediction_paused: isPaused } = json;
    if (
      !isIntegerWithin(cycleLength, cycleLengthRange.least, cycleLengthRange.most) ||
      !isIntegerWithin(periodLength, periodLengthRange.least, periodLengthRange.most) ||
      typeof isPaused !== 'boolean'
    ) {
      throw new RefusedChangeError('周期设置无效');
    }
    const settings = new CycleSettings({ cycleLength, periodLength, predictionPaused: isPaused });
    // The key decides, not its value: an empty or null id is not passed over as "no rule" but
    // refused by `readRule`. Without the key the reminder fields keep their defaults.
    return 'reminder_rule_id' in json ? settings.copyWith(readRule(json)) : settings;
  }
}

/**
 * All five fields must be valid together; a single bad one refuses the whole settings object, so a
 * rule is never taken over in part.
 */
function readRule(json: JsonObject): Changes<SettingsFields> {
  const { reminder_rule_id: id, reminder_timezone: zone, reminders_enabled: isEnabled } = json;
  const { reminder_days: days, reminder_minutes: minutes } = json;
  if (
    !isFilledText(id) ||
    !isFilledText(zone) ||
    typeof isEnabled !== 'boolean' ||
    !isIntegerWithin(days, reminderDaysRange.least, reminderDaysRange.most) ||
    !isIntegerWithin(minutes, 0, lastMinuteOfDay)
  ) {
    throw new RefusedChangeError('周期提醒设置无效');
  }
  return {
    reminderRuleId: id,
    reminderTimezone: zone,
    remindersEnabled: isEnabled,
    reminderDays: days,
    reminderMinutes: minutes,
  };
}

function isFilledText(value: unknown): value is string {
  return typeof value === 'string' && value !== '';
}
