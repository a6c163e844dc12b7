/** A calendar that the desktop keeps for all its programs. */
export interface DeviceCalendar {
  readonly id: string;
  readonly name: string;
  /** Such as "#3584e4"; empty where it has none. */
  readonly color: string;
  /** Where its server has it; empty when it lies on this machine alone. */
  readonly address: string;
  /** Null while nobody knows what is in it. */
  readonly state: {
    /** Another one whenever something in it has changed; empty where it cannot tell. */
    readonly revision: string;
    readonly isWritable: boolean;
  } | null;
}

/** Texts are components of calendar files: a series and each of its changed days are a VEVENT of their own. */
export type DeviceCalendarStep =
  | { readonly kind: 'addTimeZone'; readonly text: string }
  /** An event that is not there yet, or a series without changed days. */
  | { readonly kind: 'create'; readonly text: string }
  /** The changed days of a series stay. */
  | { readonly kind: 'change'; readonly text: string }
  /** One day of a series, be it there as such or not. */
  | { readonly kind: 'changeDay'; readonly text: string }
  /**
   * An event with all its days, or a changed day alone, named by its RECURRENCE-ID: its series leaves that out from then on.
   */
  | { readonly kind: 'remove'; readonly uid: string; readonly day: string };

/** All that was read of an event. */
export interface SeenEvent {
  readonly uid: string;
  readonly events: readonly string[];
}

/** The calendars of the desktop. What it refuses is an error with its words, and an `HttpError` when it does not answer. */
export interface DeviceCalendars {
  /** False where the desktop keeps none, or does not answer. */
  areThere(): Promise<boolean>;
  list(): Promise<readonly DeviceCalendar[]>;
  /** All of a calendar, which fails while nobody knows them, or what is there of one event: nothing when it is gone. */
  readEvents(calendar: string, uid?: string): Promise<readonly string[]>;
  /** The VTIMEZONE that an event names; null when the calendar has none. */
  readTimeZone(calendar: string, name: string): Promise<string | null>;
  /**
   * Does one after the other. False when somebody was faster, and it has to be read again: there is an event already by the
   * name of a new one, or it is not what was `seen` of it any more.
   */
  write(calendar: string, steps: readonly DeviceCalendarStep[], seen?: SeenEvent): Promise<boolean>;
}

/** For a device without any. */
export const noDeviceCalendars: DeviceCalendars = {
  areThere: async () => false,
  list: async () => [],
  readEvents: async () => [],
  readTimeZone: async () => null,
  write: async () => false,
};
