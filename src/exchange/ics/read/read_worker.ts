import { setDeviceTimeZone } from '../../../base/time/device_zone.ts';
import { resolveTimeZone } from '../../../calendar_core/time/resolve_time_zone.ts';
import type { EventRow } from '../../../events/model/calendar_event.ts';
import { joinBytes } from '../../../platform/join_bytes.ts';
import { decodeIcsFile } from './decode_ics.ts';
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
      /** A worker knows nothing of the device. */
      readonly timeZone: string;
    }
  | null;

export interface ReadAnswer {
  readonly rows: readonly EventRow[];
  readonly singleDayRules: number;
  /** Of what is no calendar: the message of the `IcsParseException`. */
  readonly refusal?: string;
}

const rowsAtOnce = 200;

const texts: string[] = [];
const bytes: Uint8Array[] = [];
let calendar: ReadCalendar = { events: [], singleDayRules: 0 };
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
      calendar = parseIcsText(texts.join('') || decodeIcsFile(joinBytes(bytes)), question.target);
    } catch (error) {
      if (!(error instanceof IcsParseException)) throw error;
      return { rows: [], singleDayRules: 0, refusal: error.message };
    }
  }
  const rows = calendar.events.slice(given, given + rowsAtOnce).map(event => event.toDbMap());
  given += rows.length;
  return { rows, singleDayRules: calendar.singleDayRules };
}
