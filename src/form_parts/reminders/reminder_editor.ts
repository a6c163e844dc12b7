import type { ReminderTriggerType } from '../../app_state/enumerations.ts';
import type { Clock } from '../../base/time/clock.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { type Duration, microsPerHour, microsPerMinute } from '../../base/time/duration.ts';
import { ReminderTrigger } from '../../events/model/event_reminder.ts';
import { allDayReminderAt } from '../../events/operations/default_reminders.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { digitsOf } from '../typed_digits.ts';

export interface ReminderDay {
  /** How many days before the item; 0 is the day itself. */
  readonly daysBefore: number;
  readonly hour: number;
}

export interface ReminderEditorOptions {
  /** The reminder that is edited. Null for a new one. */
  readonly trigger: ReminderTrigger | null;
  /** The minutes with which a new reminder begins. */
  readonly minutes?: number | undefined;
  /** The types to choose from. The first one is chosen; without any `beforeStart` is. */
  readonly types?: readonly ReminderTriggerType[] | undefined;
  /** The day and hour of a reminder for whole days, which is asked for in this way. */
  readonly day?: ReminderDay | null | undefined;
}

interface ReminderEditorInput extends ReminderEditorOptions {
  readonly clock: Clock;
}

type ReminderAmountUnit = 'day' | 'hour' | 'minute';

interface ReminderDraft {
  readonly type: ReminderTriggerType;
  /** The number as it was typed, like the days. */
  readonly amount: string;
  readonly unit: ReminderAmountUnit;
  readonly time: DateTime;
  readonly isOnSameDay: boolean;
  readonly daysBefore: string;
  readonly hour: number;
}

/** How many digits can be typed. More would be a length that cannot be stored. */
export const mostDigits = 5;

const unitLengths: Readonly<Record<ReminderAmountUnit, Duration>> = {
  day: 24 * microsPerHour,
  hour: microsPerHour,
  minute: microsPerMinute,
};

/** The state of a reminder that is edited, by its distance from the item or at a fixed time. */
export class ReminderEditorState extends ViewState<ReminderEditorInput> {
  readonly types = this.props.types?.length ? this.props.types : beforeStartOnly;
  draft = draftOf(this.props, this.types);

  get isForDay(): boolean {
    return Boolean(this.props.day);
  }

  /** The edited reminder. Null while its number is missing. */
  get trigger(): ReminderTrigger | null {
    const { type, amount, unit, time, isOnSameDay, daysBefore, hour } = this.draft;
    if (this.isForDay) {
      const days = isOnSameDay ? 0 : numberOf(daysBefore);
      return days === null ? null : allDayReminderAt(days, hour);
    }
    if (type === 'absoluteTime') return ReminderTrigger.at(time);
    const number = numberOf(amount);
    return number === null ? null : ReminderTrigger.relative(type, number * unitLengths[unit]);
  }

  change(changes: Partial<ReminderDraft>): void {
    this.update(() => {
      this.draft = { ...this.draft, ...changes };
    });
  }
}

const beforeStartOnly = ['beforeStart'] as const;

function draftOf(
  { trigger, minutes, day, clock }: ReminderEditorInput,
  types: readonly ReminderTriggerType[],
): ReminderDraft {
  const inAnHour = clock.now.add(microsPerHour).with({ second: 0, millisecond: 0, microsecond: 0 });
  return {
    type: types.find(type => type === trigger?.type) ?? types[0] ?? 'beforeStart',
    ...splitReminderOffset(trigger && trigger.type !== 'absoluteTime' ? trigger.offset : null, minutes),
    time: trigger?.absoluteTime?.toDeviceTime() ?? inAnHour,
    isOnSameDay: day?.daysBefore === 0,
    daysBefore: String(day?.daysBefore || 1),
    hour: day?.hour ?? 0,
  };
}

/** Splits a distance into a number and the largest unit that leaves no rest. */
function splitReminderOffset(
  offset: Duration | null,
  otherMinutes: number | undefined,
): Pick<ReminderDraft, 'amount' | 'unit'> {
  if (offset === null) return { amount: String(otherMinutes ?? ''), unit: 'minute' };
  const minutes = Math.floor(Math.abs(offset) / microsPerMinute);
  if (minutes > 0 && minutes % 1440 === 0) return { amount: String(minutes / 1440), unit: 'day' };
  if (minutes > 0 && minutes % 60 === 0) return { amount: String(minutes / 60), unit: 'hour' };
  return { amount: String(minutes), unit: 'minute' };
}

function numberOf(text: string): number | null {
  return Number(digitsOf(text).slice(0, mostDigits)) || null;
}
