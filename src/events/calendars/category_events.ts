import type { CalendarEvent } from '../model/calendar_event.ts';

/** What the calendars ask of the store that holds their events. */
export interface CategoryEvents {
  /** Fails when the events cannot be read: then nothing may be concluded from there being none. */
  whenLoaded(): Promise<void>;
  eventsOfCategory(categoryId: string): readonly CalendarEvent[];
  /** From this device only, with their reminders: nothing is queued. */
  deleteEventsOfCategory(categoryId: string): Promise<void>;
  /** Nothing is queued. */
  moveEventsToCategory(fromId: string, toId: string): Promise<void>;
}
