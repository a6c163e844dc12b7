import { ServiceKey } from '../../app_state/services.ts';
import type { CalendarCategory } from '../calendars/calendar_category.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';

/** Moves events from one account to another. It comes from a folder further up, which knows their servers. */
export interface EventMover {
  canMove(from: CalendarCategory, to: CalendarCategory): boolean;
  /**
   * Moves an event, or the whole series, once the user has agreed. `edited` has what the user has changed in it, the
   * new calendar among that. False when it stays where it is, and the user knows why.
   */
  move(event: CalendarEvent, edited: CalendarEvent): Promise<boolean>;
}

export const eventMoverKey = new ServiceKey<EventMover>('eventMover');
