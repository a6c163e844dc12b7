import { ServiceKey } from '../app_state/services.ts';

/**
 * Which events are on their way from one account to another. Whoever fetches or sends meanwhile would write what was
 * true before: it compares `generation` before and after.
 */
export class CalendarMoveLock {
  private readonly calendars = new Set<string>();
  private readonly events = new Set<string>();
  private changes = 0;

  /** Rises when a move begins and when it ends. */
  get generation(): number {
    return this.changes;
  }

  isCalendarMoving(categoryId: string): boolean {
    return this.calendars.has(categoryId);
  }

  isEventMoving(id: string): boolean {
    return this.events.has(id);
  }

  /** Gives what ends it. Null: one of the calendars has another move. */
  acquire(categoryIds: readonly string[], eventIds: readonly string[]): (() => void) | null {
    if (categoryIds.some(id => this.calendars.has(id))) return null;
    this.changes += 1;
    for (const id of categoryIds) this.calendars.add(id);
    for (const id of eventIds) this.events.add(id);
    return () => {
      this.changes += 1;
      for (const id of categoryIds) this.calendars.delete(id);
      for (const id of eventIds) this.events.delete(id);
    };
  }
}

export const calendarMoveLockKey = new ServiceKey<CalendarMoveLock>('calendarMoveLock');
