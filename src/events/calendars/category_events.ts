import type { CalendarEvent } from '../model/calendar_event.ts';

type IsMeant = (event: CalendarEvent) => boolean;

/** What the calendars ask of the store that holds their events. */
export interface CategoryEvents {
  /** Fails when the events cannot be read: then nothing may be concluded from there being none. */
  whenLoaded(): Promise<void>;
  eventsOfCategory(categoryId: string): readonly CalendarEvent[];
  /** Deletes the events that are meant, from this device only, with their reminders: nothing is queued. */
  deleteEventsOfCategory(categoryId: string, isMeant?: IsMeant): Promise<void>;
  /** Moves the events that are meant to another calendar. The cloud hears of it. */
  moveEventsToCategory(fromId: string, toId: string, isMeant?: IsMeant): Promise<void>;
}
