import { nextTurn } from '../../../base/async/in_turns.ts';
import { deviceTimeZone } from '../../../base/time/device_zone.ts';
import { CalendarEvent } from '../../../events/model/calendar_event.ts';
import { decodeIcsBytes } from './decode_ics.ts';
import type { ReadTarget } from './event_reader.ts';
import { IcsParseException, type ReadCalendar, readIcs } from './read_ics.ts';
import type { ReadAnswer, ReadQuestion } from './read_worker.ts';

/** So many characters or bytes go to the worker at once. */
const sentAtOnce = 500_000;
const stepsPerTurn = 100;

/** Like `parseIcsText`, without holding up the window. */
export function parseIcsTextInBackground(text: string, target: ReadTarget = {}): Promise<ReadCalendar> {
  return readInBackground(text, target);
}

/** The same for the bytes of a file, in whatever encoding they are. */
export function parseIcsBytesInBackground(bytes: Uint8Array, target: ReadTarget = {}): Promise<ReadCalendar> {
  return readInBackground(bytes, target);
}

async function readInBackground(source: string | Uint8Array, target: ReadTarget): Promise<ReadCalendar> {
  if (typeof Worker === 'undefined') return readInPieces(source, target);
  try {
    return await readInWorker(source, target);
  } catch (error) {
    if (error instanceof IcsParseException) throw error;
    console.warn(`日历文件没有在后台读取: ${error}`);
    return readInPieces(source, target);
  }
}

async function readInWorker(source: string | Uint8Array, target: ReadTarget): Promise<ReadCalendar> {
  const { default: ReadWorker } = await import('./read_worker.ts?worker&inline');
  const worker = new ReadWorker();
  const ask = (question: ReadQuestion) =>
    new Promise<ReadAnswer>((resolve, reject) => {
      worker.onerror = ({ message }) => reject(new Error(message));
      worker.onmessage = ({ data }: MessageEvent<ReadAnswer>) => {
        if (data.refusal === undefined) resolve(data);
        else reject(new IcsParseException(data.refusal));
      };
      worker.postMessage(question);
    });
  try {
    for (let at = 0; at < source.length; at += sentAtOnce) await ask(source.slice(at, at + sentAtOnce));
    const events: CalendarEvent[] = [];
    let answer = await ask({ target, timeZone: deviceTimeZone().name });
    while (answer.rows.length > 0) {
      // The next group is made ready while this one is taken in.
      const next = ask(null);
      for (const row of answer.rows) events.push(CalendarEvent.fromJson(row));
      answer = await next;
    }
    return { events, singleDayRules: answer.singleDayRules, isWhole: answer.isWhole };
  } finally {
    worker.terminate();
  }
}

/** Reads in the window, between its frames, where no worker can start. */
async function readInPieces(source: string | Uint8Array, target: ReadTarget): Promise<ReadCalendar> {
  const reading = readIcs(
    typeof source === 'string' ? source : decodeIcsBytes(source, target.charset),
    target,
  );
  for (let steps = 1; ; steps++) {
    const { done, value } = reading.next();
    if (done) return value;
    if (steps % stepsPerTurn === 0) await nextTurn();
  }
}
