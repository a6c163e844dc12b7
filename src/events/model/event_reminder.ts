/*
 * Describes when and how an item reminds its user, as immutable values that go to JSON and back. A
 * trigger either counts from the start or end of the item or names a fixed time. Its constructor
 * is private, so it is made through `relative` or `at`, which keep offset and time apart. The
 * reminder wraps one trigger and fills in defaults for what is left out. A damaged offset,
 * interval or time throws when read instead of being dropped.
 */
import { ReminderAction, ReminderTriggerType } from '../../app_state/enumerations.ts';
import { type Changes, changedFields, type FieldsOf } from '../../base/record/record_fields.ts';
import { FormatError } from '../../base/text/format_error.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { readInteger, readText } from '../../base/text/stored_values.ts';
import { DateTime } from '../../base/time/date_time.ts';
import type { Duration } from '../../base/time/duration.ts';

export type RelativeTriggerType = Exclude<ReminderTriggerType, 'absoluteTime'>;

export class ReminderTrigger {
  private constructor(
    readonly type: ReminderTriggerType,
    /**
     * The time between the reminder and what it goes by. Never negative for `beforeStart` and `beforeEnd`; 0 for
     * `absoluteTime`.
     */
    readonly offset: Duration,
    readonly absoluteTime: DateTime | null,
  ) {}

  static relative(type: RelativeTriggerType, offset: Duration): ReminderTrigger {
    // The sign is dropped except for `afterStart`: -15 becomes 15 for `beforeStart` but stays -15
    // for `afterStart`.
    return new ReminderTrigger(type, type === 'afterStart' ? offset : Math.abs(offset), null);
  }

  static at(absoluteTime: DateTime | null): ReminderTrigger {
    return new ReminderTrigger('absoluteTime', 0, absoluteTime);
  }

  equals(other: ReminderTrigger): boolean {
    if (this.type === 'absoluteTime' || other.type === 'absoluteTime') {
      const { absoluteTime } = this;
      return absoluteTime ? absoluteTime.equals(other.absoluteTime) : other.absoluteTime === null;
    }
    // Offsets were normalized by `relative`, so a `beforeStart` made from -15 equals one made from
    // 15. Merging lists pairs old and new reminders by this result.
    return this.type === other.type && this.offset === other.offset;
  }

  toJson(): JsonObject {
    // The type is written as its position in the enumeration, so reordering the enumeration would
    // change what stored reminders mean.
    return {
      type: ReminderTriggerType.indexOf(this.type),
      offset: this.offset,
      absoluteTime: this.absoluteTime?.toIso() ?? null,
    };
  }

  static fromJson(json: JsonObject): ReminderTrigger {
    const type = ReminderTriggerType.at(json.type);
    if (type !== 'absoluteTime') return ReminderTrigger.relative(type, parseReminderInteger(json.offset));
    const text = readText(json.absoluteTime);
    const time = text === null ? null : DateTime.parse(text);
    // A missing time is accepted and gives a trigger without one; only text that cannot be parsed
    // is refused.
    if (text !== null && !time) throw new FormatError('The time of a reminder is no date', text);
    return ReminderTrigger.at(time);
  }
}

type EventReminderFields = FieldsOf<EventReminder>;

export class EventReminder {
  readonly trigger: ReminderTrigger;
  readonly action: ReminderAction;
  readonly description: string | null;
  /** Whether it rings until it is stopped or put off. */
  readonly continuous: boolean;
  readonly repeatCount: number | null;
  readonly repeatInterval: Duration | null;

  constructor(values: Changes<EventReminderFields> & Pick<EventReminderFields, 'trigger'>) {
    this.trigger = values.trigger;
    this.action = values.action ?? 'notification';
    this.description = values.description ?? null;
    this.continuous = values.continuous ?? false;
    this.repeatCount = values.repeatCount ?? null;
    this.repeatInterval = values.repeatInterval ?? null;
  }

  copyWith(changes: Changes<EventReminderFields>): EventReminder {
    return new EventReminder(changedFields<EventReminderFields>(this, changes));
  }

  toJson(): JsonObject {
    // The spread must come first: the two entries after it replace the trigger object and the
    // action name with their stored forms.
    return { ...this, trigger: this.trigger.toJson(), action: ReminderAction.indexOf(this.action) };
  }

  static fromJson(json: unknown): EventReminder {
    if (!isJsonObject(json) || !isJsonObject(json.trigger))
      throw new TypeError('A reminder needs its trigger');
    // The default turns a missing interval into null, so both mean no interval, while 0 is still
    // read as a number.
    const { repeatInterval = null } = json;
    return new EventReminder({
      trigger: ReminderTrigger.fromJson(json.trigger),
      action: ReminderAction.at(json.action),
      description: readText(json.description),
      continuous: json.continuous === true,
      repeatCount: readInteger(json.repeatCount),
      repeatInterval: repeatInterval === null ? null : parseReminderInteger(repeatInterval),
    });
  }
}

export function parseReminderInteger(value: unknown): number {
  // Nothing is converted here: 15 passes, but the text '15', 1.5 and null all throw.
  if (Number.isSafeInteger(value)) return Number(value);
  throw new FormatError('提醒时间必须为整数', String(value));
}
