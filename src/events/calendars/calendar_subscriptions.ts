import { ServiceKey } from '../../app_state/services.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import type { CalendarCategory } from './calendar_category.ts';

/** What was read at an address. */
export interface FetchedCalendar {
  readonly events: readonly CalendarEvent[];
  /** False when the answer broke off: what it does not name may still be there. */
  readonly isWhole: boolean;
  /** What the calendar calls itself. */
  readonly name?: string;
}

/** Calendars that others publish at an address. Until somebody provides this, none can be subscribed to. */
export interface CalendarSubscriptions {
  /** Fails with a `SubscriptionError` where the address has no calendar. */
  fetchEvents(url: string, categoryId: string): Promise<FetchedCalendar>;
  /** Puts the fetched events in the place of those that the calendar held. */
  replaceEvents(category: CalendarCategory, fetched: FetchedCalendar): Promise<void>;
  /** Keeps what is typed for a new subscription until it is saved. */
  readonly draft?: { read(): JsonObject | null; keep(typed: JsonObject | null): void };
}

/** An error whose message is for the user. */
export class SubscriptionError extends Error {
  override readonly name: string = 'SubscriptionError';
}

export const calendarSubscriptionsKey = new ServiceKey<CalendarSubscriptions>('calendarSubscriptions');
