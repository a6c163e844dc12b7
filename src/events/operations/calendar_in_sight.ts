import { ServiceKey } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';

/** The calendar that the user has in front of them. The pages lie in a higher folder. */
export interface CalendarInSight {
  readonly isOpen: boolean;
  showsDay(day: DateTime): boolean;
  /** The calendars that the user has singled out. Empty: those that are switched on. */
  readonly singledOut?: ReadonlySet<string>;
  /** Leads to this day from anywhere. */
  openDay(day: DateTime): void;
}

export const calendarInSightKey = new ServiceKey<CalendarInSight>('calendarInSight');
