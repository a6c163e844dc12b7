import type { CalendarEvent } from '../../../events/model/calendar_event.ts';
import type { UserChange } from '../../../events/series/over_theirs.ts';
import type { EventFile } from './event_file.ts';
import type { IcsBlock } from './ics_block.ts';

export interface IcsChange extends UserChange {
  readonly instant: number;
  /** Of a day, or of what has left a series: that series as it is stored here. Others may have moved it in the file. */
  readonly series?: CalendarEvent | null | undefined;
}

/** What a component of a file is to say. */
export interface Edit {
  readonly file: EventFile;
  readonly block: IcsBlock;
  /** As the file has it; null for what it does not say in a way that can be read. */
  readonly theirs: CalendarEvent | null;
  readonly wanted: CalendarEvent;
  readonly instant: number;
}

/** What counts of an event. */
export type View = (event: CalendarEvent) => unknown;

export function isSame(one: CalendarEvent | null, other: CalendarEvent, view: View): boolean {
  return one !== null && JSON.stringify(view(one)) === JSON.stringify(view(other));
}
