import type { CalendarEvent } from '../../../events/model/calendar_event.ts';
import type { EventFile } from './event_file.ts';
import type { IcsBlock } from './ics_block.ts';

export interface IcsChange {
  /** As the server had it before the user's changes. Null: then what the file says counts. */
  readonly previous: CalendarEvent | null;
  readonly record: CalendarEvent;
  readonly instant: number;
}

/** A change on its way into a component of a file. */
export interface Edit extends IcsChange {
  readonly file: EventFile;
  readonly block: IcsBlock;
}

/** What counts of an event. */
export type View = (event: CalendarEvent) => unknown;

/** Whether the user has changed it, and the file does not say so yet. */
export function isNews(
  { previous, record }: Pick<IcsChange, 'previous' | 'record'>,
  current: CalendarEvent | null,
  view: View,
): boolean {
  return !isSame(previous, record, view) && !isSame(current, record, view);
}

export function isSame(one: CalendarEvent | null, other: CalendarEvent, view: View): boolean {
  return one !== null && JSON.stringify(view(one)) === JSON.stringify(view(other));
}
