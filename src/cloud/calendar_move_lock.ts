import { ServiceKey } from '../app_state/services.ts';
import { RevisionCounter } from '../base/change/change_notifier.ts';

/** Knows which events are on their way from one account to another. */
export class CalendarMoveLock {
  /** Rises when a move begins and when it ends. */
  readonly generation = new RevisionCounter();
  private readonly calendars = new Set<string>();
  private readonly events = new Set<string>();
  private readonly changes = new Map<string, number>();

  isCalendarMoving(categoryId: string): boolean {
    return this.calendars.has(categoryId);
  }

  isEventMoving(id: string): boolean {
    return this.events.has(id);
  }

  /**
   * How often a move of this calendar has begun or ended. Whoever fetches the calendar writes nothing once the number
   * is another one: a move has overtaken what it knows.
   */
  changesOf(categoryId: string): number {
    return this.changes.get(categoryId) ?? 0;
  }

  /** Resolves when nothing moves into this calendar or out of it. */
  async whenFree(categoryId: string): Promise<void> {
    while (this.isCalendarMoving(categoryId)) {
      await new Promise<void>(resolve => {
        const stop = this.generation.listen(() => {
          stop();
          resolve();
        });
      });
    }
  }

  /** Begins a move; the result ends it. Null while one of the calendars has another move. */
  acquire(categoryIds: readonly string[], eventIds: readonly string[]): (() => void) | null {
    if (categoryIds.some(id => this.calendars.has(id))) return null;
    for (const id of categoryIds) this.calendars.add(id);
    for (const id of eventIds) this.events.add(id);
    this.noteChange(categoryIds);
    return () => {
      for (const id of categoryIds) this.calendars.delete(id);
      for (const id of eventIds) this.events.delete(id);
      this.noteChange(categoryIds);
    };
  }

  private noteChange(categoryIds: readonly string[]): void {
    for (const id of categoryIds) this.changes.set(id, this.changesOf(id) + 1);
    this.generation.increment();
  }
}

export const calendarMoveLockKey = new ServiceKey<CalendarMoveLock>('calendarMoveLock');
