import { type Changes, changedFields, type FieldsOf } from '../../base/record/record_fields.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { parseInteger, textForm } from '../../base/text/stored_values.ts';
import { lastMinuteOfDay, reminderDaysRange } from './cycle_settings.ts';

type StateFields = FieldsOf<CycleReminderState>;

/** What this device shows and when it reminds. */
export class CycleReminderState {
  /** Whether periods show on the calendar. */
  readonly show: boolean;
  readonly reminders: boolean;
  /** How many days before the first day on which the period may begin the reminder rings. */
  readonly lead: number;
  /** The time of day at which it rings, in minutes after midnight. */
  readonly reminderMinutes: number;
  /** Up to where the changes of the cloud were read. */
  readonly cursor: number;
  /** The state of the cloud to which `cursor` belongs. */
  readonly era: string;
  /** The day on which the period is expected that the reminder belongs to. */
  readonly reminderCycle: string | null;
  /** When the reminder rings, as an instant. Null when there is none. */
  readonly reminderScheduledAt: number | null;
  /** What the reminder was worked out for. Only with another plan it may move, else each start would ring anew. */
  readonly reminderPlan: string | null;
  readonly localReminderPlan: string | null;
  /**
   * Whether earlier versions were to sync periods. The settings of the app say that now, and it is not written here any
   * more.
   */
  readonly cloud: boolean | null;

  constructor(values: Changes<StateFields> = {}) {
    this.show = values.show ?? false;
    this.reminders = values.reminders ?? false;
    this.lead = values.lead ?? 2;
    this.reminderMinutes = values.reminderMinutes ?? 540;
    this.cursor = values.cursor ?? 0;
    this.era = values.era ?? '';
    this.reminderCycle = values.reminderCycle ?? null;
    this.reminderScheduledAt = values.reminderScheduledAt ?? null;
    this.reminderPlan = values.reminderPlan ?? null;
    this.localReminderPlan = values.localReminderPlan ?? null;
    this.cloud = values.cloud ?? null;
  }

  copyWith(changes: Changes<StateFields>): CycleReminderState {
    return new CycleReminderState(changedFields<StateFields>(this, changes));
  }

  toJson(): JsonObject {
    const known = {
      reminder_cycle: this.reminderCycle,
      reminder_scheduled_at: this.reminderScheduledAt,
      reminder_plan: this.reminderPlan,
      local_reminder_plan: this.localReminderPlan,
    };
    return {
      show: this.show,
      reminders: this.reminders,
      lead: this.lead,
      reminder_minutes: this.reminderMinutes,
      cursor: this.cursor,
      ...(this.era && { era: this.era }),
      ...Object.fromEntries(Object.entries(known).filter(([, value]) => value !== null)),
    };
  }

  static fromJson(json: JsonObject): CycleReminderState {
    const { least, most } = reminderDaysRange;
    return new CycleReminderState({
      show: json.show === true,
      reminders: json.reminders === true,
      lead: clamped(parseInteger(json.lead) ?? 2, least, most),
      reminderMinutes: clamped(parseInteger(json.reminder_minutes) ?? 540, 0, lastMinuteOfDay),
      cursor: parseInteger(json.cursor) ?? 0,
      era: textForm(json.era) ?? '',
      reminderCycle: textForm(json.reminder_cycle),
      reminderScheduledAt: parseInteger(json.reminder_scheduled_at),
      reminderPlan: textForm(json.reminder_plan),
      localReminderPlan: textForm(json.local_reminder_plan),
      cloud: typeof json.cloud === 'boolean' ? json.cloud : null,
    });
  }
}

function clamped(value: number, least: number, most: number): number {
  return Math.min(Math.max(value, least), most);
}
