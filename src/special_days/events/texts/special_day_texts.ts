import type { DateTime } from '../../../base/time/date_time.ts';
import type { CalendarEvent } from '../../../events/model/calendar_event.ts';

/** A special day in a list. */
export interface SpecialDayCard {
  readonly item: CalendarEvent;
  readonly nextDate: DateTime;
  /** How many days are left; negative when it is over. */
  readonly daysLeft: number;
  /** The texts below the title, a line each. */
  readonly captions: readonly string[];
  /** The text before the number of days: 37 岁, 还有. */
  readonly label?: string | undefined;
  /** Two texts in the place of month and day. */
  readonly badge?: { readonly top: string; readonly main: string } | undefined;
}

export type InfoIcon =
  | 'birth'
  | 'date'
  | 'weekday'
  | 'solar'
  | 'lunar'
  | 'age'
  | 'elapsed'
  | 'animal'
  | 'sign'
  | 'start'
  | 'years'
  | 'reached'
  | 'repeat';

export interface InfoRow {
  readonly icon: InfoIcon;
  readonly label: string;
  readonly value: string;
}

/** All that there is to read of a special day. */
export interface SpecialDayDetail {
  readonly item: CalendarEvent;
  readonly nextDate: DateTime;
  readonly title: string;
  /** The number of days or, on the day itself, what stands in its place. */
  readonly hero: number | string;
  readonly badge?: string | undefined;
  readonly subtitle: string;
  readonly rows: readonly InfoRow[];
  /** The round numbers of days of an anniversary. */
  readonly milestones?: readonly InfoRow[] | undefined;
}

/** Leaves out the rows that have nothing to say. */
export function infoRows(...rows: readonly (InfoRow | false | null)[]): readonly InfoRow[] {
  return rows.filter(row => row !== false && row !== null);
}
