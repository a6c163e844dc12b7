import { SystemClock } from '../../../base/time/clock.ts';
import type { DateTime } from '../../../base/time/date_time.ts';
import { icsComponentText } from '../../../calendar_core/ics/components.ts';
import type { CalendarEvent } from '../../../events/model/calendar_event.ts';
import { componentsWithoutTurns } from '../edit/split_turns.ts';
import { EventReader, type ReadTarget } from './event_reader.ts';
import { FileClocks } from './file_clocks.ts';
import { IcsEvent } from './ics_event.ts';

export interface ReadCalendar {
  readonly events: readonly CalendarEvent[];
  /** How many rules the app cannot hold: their days came as single events. */
  readonly singleDayRules: number;
  /** False when the text breaks off: more may be missing than can be seen. */
  readonly isWhole: boolean;
}

/** The text is no calendar. Its message is for the user. */
export class IcsParseException extends Error {
  constructor(message = '日历内容解析失败，可能是格式错误或文件已损坏。') {
    super(message);
  }
}

/** Nobody has so many events; a file that was made to do harm could ask for millions. */
const mostEvents = 200_000;

/** The events of a calendar file, however damaged it is. A calendar without events has none. */
export function parseIcsText(text: string, target: ReadTarget = {}): ReadCalendar {
  const reading = readIcs(text, target);
  for (;;) {
    const { done, value } = reading.next();
    if (done) return value;
  }
}

/** `parseIcsText` in small steps. */
export function* readIcs(text: string, target: ReadTarget): Generator<void, ReadCalendar> {
  const found: IcsEvent[] = [];
  const definitions: string[] = [];
  for (const component of componentsWithoutTurns(text)) {
    if (component.name === 'VEVENT') found.push(new IcsEvent(component));
    if (component.name === 'VTIMEZONE') definitions.push(icsComponentText(component));
    yield;
  }
  if (found.length === 0 && !/END:VCALENDAR\s*$/i.test(text.slice(-100))) {
    throw new IcsParseException();
  }

  const reader = new EventReader(new FileClocks(definitions), lastSingleDay(), target);
  for (const event of found) reader.addSeries(event);
  for (const event of found) {
    attempt(event, () => reader.takeOut(event));
    yield;
  }
  const events: CalendarEvent[] = [];
  for (const event of found) {
    attempt(event, () => events.push(...reader.read(event)));
    if (events.length > mostEvents) throw new IcsParseException();
    yield;
  }
  return { events, singleDayRules: reader.singleDayRules, isWhole: hasEnd(text) };
}

/** The last day for which rules are worked out that the app cannot hold. */
export function lastSingleDay(): DateTime {
  const { today } = new SystemClock();
  return today.with({ year: today.year + 2 });
}

/** Whether the calendar has its end. Some servers write more behind it. */
function hasEnd(text: string): boolean {
  const boundaries = text.slice(-10_000).match(/^[ \t]*(?:BEGIN|END):.*$/gim);
  return /END:[ \t]*VCALENDAR/i.test(boundaries?.at(-1) ?? '');
}

/** Does one step for an event. An error that nobody has foreseen costs that event, not the file. */
function attempt({ uid }: IcsEvent, work: () => void): void {
  try {
    work();
  } catch (error) {
    console.warn(`ICS VEVENT 解析跳过: uid=${uid} error=${error}`);
  }
}
