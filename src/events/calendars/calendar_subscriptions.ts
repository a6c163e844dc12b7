import { ServiceKey } from '../../app_state/services.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import type { CalendarCategory } from './calendar_category.ts';

/** Calendars that others publish at an address. Until somebody provides this, none can be subscribed to. */
export interface CalendarSubscriptions {
  /** Fails with a `SubscriptionError` where the address has no calendar. */
  fetchEvents(url: string, categoryId: string): Promise<readonly CalendarEvent[]>;
  /** Puts them in the place of what the calendar held. */
  replaceEvents(category: CalendarCategory, events: readonly CalendarEvent[]): Promise<void>;
}

/** Its message is for the user. */
export class SubscriptionError extends Error {
  override readonly name = 'SubscriptionError';
}

export const calendarSubscriptionsKey = new ServiceKey<CalendarSubscriptions>('calendarSubscriptions');
