import { type AlikeDays, DayJoiner, eachDay, moveDates } from './alike_days.ts';
import type { PlannedMoment, PlannedReminder } from './reminders.ts';

const dayMs = 86_400_000;

/** Joins all reminders of a plan: days of a series that ring alike become one entry. */
export class PlannedDays {
  private readonly joiner = new DayJoiner({ dayOf, move: daysLater });

  /** Adds a reminder. `pattern` is what `patternOf` says of it, where that is known already. */
  add(reminder: PlannedReminder, pattern?: string): void {
    this.joiner.add(reminder, pattern);
  }

  /** A text that is the same for all days that ring alike. */
  patternOf(reminder: PlannedReminder): string {
    return this.joiner.patternOf(reminder);
  }

  join(): readonly AlikeDays<PlannedReminder>[] {
    return this.joiner.join();
  }
}

/**
 * The single reminders of a plan whose time `isWanted`. Most lie far ahead and are never made from their joined entry.
 */
export function ringingsOf(
  plan: readonly AlikeDays<PlannedReminder>[],
  isWanted: (time: number, reminder: PlannedReminder) => boolean = () => true,
): readonly PlannedReminder[] {
  return plan.flatMap(entry => eachDay(entry, daysLater, days => isWanted(entry.time + days * dayMs, entry)));
}

function dayOf({ time }: PlannedReminder): number {
  return Math.floor(time / dayMs);
}

function daysLater(reminder: PlannedReminder, days: number): PlannedReminder {
  const move = ({ time, reading }: PlannedMoment) => ({
    time: time + days * dayMs,
    reading: reading === null ? null : reading + days * dayMs,
  });
  const { id, payload, begin, pushName } = reminder;
  const moved = move(reminder);
  return {
    ...reminder,
    ...moved,
    id: moveDates(id, days),
    payload: moveDates(payload, days),
    ...(begin && { begin: { ...begin, ...move(begin) } }),
    ...(pushName && { pushName: pushName.replace(`@${reminder.time}`, `@${moved.time}`) }),
  };
}
