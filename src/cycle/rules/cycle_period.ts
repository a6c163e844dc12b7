import { type Changes, changedFields } from '../../base/record/record_fields.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { cycleIdentity, parseCycleDate } from './cycle_values.ts';

/** How many days may lie between two days that still belong to one period. */
export const greatestGap = 3;

interface PeriodFields {
  readonly uuid: string;
  readonly start: DateTime;
  /** The last day. Null while the period is in progress. */
  readonly end: DateTime | null;
  readonly notes: string;
}

export class CyclePeriod implements PeriodFields {
  readonly uuid: string;
  readonly start: DateTime;
  readonly end: DateTime | null;
  readonly notes: string;

  constructor(values: Pick<PeriodFields, 'start'> & Partial<PeriodFields>) {
    this.uuid = values.uuid ?? crypto.randomUUID();
    this.start = values.start.date;
    this.end = values.end?.date ?? null;
    this.notes = values.notes ?? '';
  }

  copyWith(changes: Changes<PeriodFields>): CyclePeriod {
    return new CyclePeriod(changedFields<PeriodFields>(this, changes));
  }

  /** How many days the period has lasted, with the first and the last one. Null while it is in progress. */
  get lengthDays(): number | null {
    return this.end && this.end.daysSince(this.start) + 1;
  }

  /**
   * The last day, which is today while the period is in progress: nobody knows of later days. After a flight westwards
   * it may begin tomorrow.
   */
  lastDay(today: DateTime): DateTime {
    return this.end ?? (today.isBefore(this.start) ? this.start : today);
  }

  contains(day: DateTime, today: DateTime): boolean {
    return day.daysSince(this.start) >= 0 && this.lastDay(today).daysSince(day) >= 0;
  }

  toJson(): JsonObject {
    return {
      ...cycleIdentity('period', this.uuid),
      start_date: this.start.formatDateKey(),
      end_date: this.end?.formatDateKey() ?? null,
      notes: this.notes,
    };
  }

  static fromJson({ uuid, start_date: start, end_date: end, notes }: JsonObject): CyclePeriod {
    return new CyclePeriod({
      uuid: String(uuid),
      start: parseCycleDate(start),
      end: end === null || end === undefined ? null : parseCycleDate(end),
      notes: String(notes ?? ''),
    });
  }
}
