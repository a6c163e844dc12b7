import { isJsonObject } from '../../base/text/json_object.ts';
import { parseInteger, textForm } from '../../base/text/stored_values.ts';

/** A notice of the service, such as that something has changed on another device. */
export interface SseSyncEvent {
  readonly action: string;
  /** The cloud's number for the kind of data. Null: not told. */
  readonly dataType: number | null;
}

/** Gives each text between blank lines as soon as it is whole. */
export async function* readFrames(body: AsyncIterable<Uint8Array>): AsyncGenerator<string> {
  const decoder = new TextDecoder('utf-8', { fatal: true });
  let text = '';
  for await (const piece of body) {
    text = (text + decoder.decode(piece, { stream: true })).replaceAll('\r\n', '\n');
    const frames = text.split('\n\n');
    text = frames.pop() ?? '';
    yield* frames;
  }
}

/** Whether a text only shows that the service is still there. */
export function isHeartbeat(frame: string): boolean {
  return frame.trimStart().startsWith(':');
}

/** Reads a notice. Null: there is nothing in it for this version. */
export function readSyncEvent(frame: string): SseSyncEvent | null {
  const data = frame.split('\n').flatMap(line => /^data: ?(.*)$/.exec(line.trimEnd())?.[1] ?? []);
  try {
    const json: unknown = JSON.parse(data.join('\n'));
    if (!isJsonObject(json)) return null;
    return { action: textForm(json.action) ?? '', dataType: parseInteger(json.data_type) };
  } catch {
    return null;
  }
}
