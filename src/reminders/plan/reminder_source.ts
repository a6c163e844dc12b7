import type { DateTime } from '../../base/time/date_time.ts';
import type { PlannedReminder } from '../../platform/reminders.ts';
import type { RemindedItem } from '../cloud/reminded_item.ts';

/** Instants, in milliseconds since 1970. */
export interface ReminderPeriod {
  readonly now: number;
  readonly until: number;
}

export type ReminderContent = Pick<PlannedReminder, 'title' | 'body' | 'begin' | 'payload'>;

/** A reminder as its source knows it. */
export interface SourceReminder extends PlannedReminder {
  /** What the reminder is about, for the service, which hears nothing of the reminder without it. */
  readonly item?: RemindedItem | null;
  /**
   * Whether it comes with the start, as its own moment was over before the thing got its time. One that was told by
   * then does not.
   */
  readonly isLate?: boolean;
  /** Whether it does not ring because its calendar is not shown. */
  readonly isHidden?: boolean;
}

/** One kind of thing that reminds: events, todos, lessons. */
export interface ReminderSource<Thing extends object = object> {
  /** Names it among the others. */
  readonly kind: string;
  /** What the service calls its things, where that is another name. */
  readonly itemType?: RemindedItem['type'];
  /** Fails when they cannot be read: then those planned before go on ringing. */
  whenLoaded(): Promise<void>;
  /** All that may remind. What has not changed is the same object as the last time: it is not worked out again. */
  things(): readonly Thing[];
  /**
   * The reminders of a thing within the period; more does no harm. The id begins with `occasionId`; the payload is the
   * owner's id, and opens it when the user presses the notice.
   */
  remindersOf(thing: Thing, period: ReminderPeriod): readonly SourceReminder[];
  /**
   * What a reminder says and opens by now: its item may have another name, and another id where a day was taken out of
   * its series. Null when it has nothing to ring for any more: gone, done, moved, its calendar hidden.
   */
  contentNow(reminder: PlannedReminder): ReminderContent | null;
}

/**
 * Whether a thing got its time when all of its moments were over, the last one too: then it is told as it begins. What is told
 * in the minute of the change is told in time.
 */
export function isOverAtChange(lastMoment: number, changedAt: number, now: number): boolean {
  return lastMoment <= Math.min(changedAt + 60_000, now);
}

/** Names a thing at its time: what is moved rings anew, what is edited otherwise rings only once. */
export function occasionId(kind: string, ownerId: string, start: DateTime | null): string {
  // A time without a zone is the same wherever the device goes.
  const time = start?.kind === 'wall' ? start : start?.toUtc();
  return `${kind}|${ownerId}|${time?.toIso()}|`;
}
