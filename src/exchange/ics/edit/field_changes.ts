import type { CalendarEvent } from '../../../events/model/calendar_event.ts';
import { editedFields } from '../../../events/operations/edited_fields.ts';
import type { EventFile } from './event_file.ts';
import type { IcsBlock } from './ics_block.ts';

/** What a component of a file is to say. */
export interface ComponentEdit {
  readonly file: EventFile;
  readonly block: IcsBlock;
  /** The event as the file has it; null when that cannot be read. */
  readonly theirs: CalendarEvent | null;
  readonly wanted: CalendarEvent;
  readonly instant: number;
}

/** The event of the server with what the user has changed. All else stays in the server's own words. */
export function withUserChanges(
  theirs: CalendarEvent,
  previous: CalendarEvent,
  wanted: CalendarEvent,
): CalendarEvent {
  return theirs.copyWith({ ...editedFields(previous, wanted), exDates: wanted.exDates });
}

/** Picks what counts of an event. */
export type View = (event: CalendarEvent) => unknown;

export function isSame(one: CalendarEvent | null, other: CalendarEvent, view: View): boolean {
  return one !== null && JSON.stringify(view(one)) === JSON.stringify(view(other));
}

type Texts = Partial<Pick<CalendarEvent, 'title' | 'description' | 'location'>>;

/**
 * The texts that were changed in the same way on all stored days. Of a series for which the app has no rule only days
 * are stored: what was done to each that is left was done to the whole series.
 */
export function textsOfAll(previous: readonly CalendarEvent[], wanted: readonly CalendarEvent[]): Texts {
  const [first, ...others] = wanted;
  const former = new Map(previous.map(event => [event.id, event]));
  const isWhole = others.length > 0 && wanted.every(({ id }) => former.has(id));
  const isCommon = (name: keyof Texts) =>
    others.every(event => event[name] === first?.[name]) &&
    wanted.some(event => event[name] !== former.get(event.id)?.[name]);
  const names = (['title', 'description', 'location'] as const).filter(name => isWhole && isCommon(name));
  return Object.fromEntries(names.map(name => [name, first?.[name]]));
}
