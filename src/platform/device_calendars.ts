/** A calendar that the desktop keeps for all its programs. */
export interface DeviceCalendar {
  readonly id: string;
  readonly name: string;
  /** Such as "#3584e4"; empty where it has none. */
  readonly color: string;
  /** The address of the calendar at its server; empty when it lies on this machine alone. */
  readonly address: string;
  /** Null while the desktop has not loaded the calendar. */
  readonly state: {
    /** Changes whenever something in the calendar does; empty where it cannot tell. */
    readonly revision: string;
    readonly isWritable: boolean;
  } | null;
}

/**
 * One step of writing to a calendar. Texts are components of calendar files: a series and each of its changed days are
 * a VEVENT of their own.
 */
export type DeviceCalendarStep =
  | { readonly kind: 'addTimeZone'; readonly text: string }
  /** Adds a new event, or a new series without changed days. */
  | { readonly kind: 'create'; readonly text: string }
  /** Changes an event or a series, whose changed days stay. */
  | { readonly kind: 'change'; readonly text: string }
  /** Changes one day of a series, whether that was changed before or not. */
  | { readonly kind: 'changeDay'; readonly text: string }
  /**
   * Removes an event with all its days, or only a changed day, named by its RECURRENCE-ID; its series leaves that day
   * out from then on.
   */
  | { readonly kind: 'remove'; readonly uid: string; readonly day: string };

/** An event as it was last read, so that a write does not replace what others have changed since. */
export interface SeenEvent {
  readonly uid: string;
  readonly events: readonly string[];
}

/**
 * The calendars that the desktop keeps for its programs. A refusal is an error with the desktop's words, no answer an
 * `HttpError`.
 */
export interface DeviceCalendars {
  /** Whether the desktop keeps calendars and answers. */
  areThere(): Promise<boolean>;
  list(): Promise<readonly DeviceCalendar[]>;
  /**
   * Reads all of a calendar, or one event: an empty list when that is gone. Fails for a calendar that the desktop has
   * not loaded.
   */
  readEvents(calendar: string, uid?: string): Promise<readonly string[]>;
  /** The VTIMEZONE that an event names; null when the calendar has none. */
  readTimeZone(calendar: string, name: string): Promise<string | null>;
  /**
   * Runs these steps in their order. False when somebody else was faster and the event has to be read again: a new
   * event has the name of an existing one, or an event is no longer as it was `seen`.
   */
  write(calendar: string, steps: readonly DeviceCalendarStep[], seen?: SeenEvent): Promise<boolean>;
}

/** Stands in on devices that have no calendars. */
export const noDeviceCalendars: DeviceCalendars = {
  areThere: async () => false,
  list: async () => [],
  readEvents: async () => [],
  readTimeZone: async () => null,
  write: async () => false,
};
