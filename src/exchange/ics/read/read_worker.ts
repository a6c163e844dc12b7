import { setDeviceTimeZone } from '../../../base/time/device_zone.ts';
import { resolveTimeZone } from '../../../calendar_core/time/resolve_time_zone.ts';
import type { EventRow } from '../../../events/model/calendar_event.ts';
import { joinBytes } from '../../../platform/join_bytes.ts';
import { decodeIcsBytes } from './decode_ics.ts';
import type { ReadTarget } from './event_reader.ts';
import { IcsParseException, parseIcsText, type ReadCalendar } from './read_ics.ts';

// A large file comes in pieces and leaves in groups of events, each when it is asked for: handed over at once, it would
// keep the window from drawing.

/** First the pieces of a text or of the bytes of a file, then how to read them, then nothing as long as rows come. */
export type ReadQuestion =
  | string
  | Uint8Array
  | {
      readonly target: ReadTarget;
      /** The zone of the device, of which a worker knows nothing. */
      readonly timeZone: string;
    }
  | null;

export interface ReadAnswer extends Omit<ReadCalendar, 'events'> {
  readonly rows: readonly EventRow[];
  /** The message of the `IcsParseException` when the text is no calendar. */
  readonly refusal?: string;
}

const rowsAtOnce = 200;

const texts: string[] = [];
const bytes: Uint8Array[] = [];
let calendar: ReadCalendar = { events: [], singleDayRules: 0, isWhole: false };
let given = 0;

self.onmessage = ({ data }: MessageEvent<ReadQuestion>) => {
  self.postMessage(answer(data));
};

function answer(question: ReadQuestion): ReadAnswer {
  if (typeof question === 'string') texts.push(question);
  else if (question instanceof Uint8Array) bytes.push(question);
  else if (question) {
    const zone = resolveTimeZone(question.timeZone);
    if (zone) setDeviceTimeZone(zone);
    try {
      const { target } = question;
      calendar = parseIcsText(texts.join('') || decodeIcsBytes(joinBytes(bytes), target.charset), target);
    } catch (error) {
      if (!(error instanceof IcsParseException)) throw error;
      return { ...calendar, rows: [], refusal: error.message };
    }
  }
  const { events, ...others } = calendar;
  const rows = events.slice(given, given + rowsAtOnce).map(event => event.toDbMap());
  given += rows.length;
  return { ...others, rows };
}
