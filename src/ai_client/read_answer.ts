import { isJsonObject } from '../base/text/json_object.ts';
import { SkillError } from './skill_error.ts';

/** Gives the pieces of an answer as they arrive, wherever it is cut on its way. */
export async function* readAnswer(body: AsyncIterable<Uint8Array>): AsyncGenerator<string> {
  for await (const text of readEvents(body)) yield* readPiece(text);
}

/** The text of each event, until the service says that this was all. */
export async function* readEvents(body: AsyncIterable<Uint8Array>): AsyncGenerator<string> {
  const decoder = new TextDecoder('utf-8', { fatal: true });
  let rest = '';
  for await (const bytes of body) {
    const blocks = (rest + decoder.decode(bytes, { stream: true })).split(/\n\n|\r\n\r\n/);
    rest = blocks.pop() ?? '';
    for (const block of blocks) {
      const text = eventTextOf(block);
      if (text === end) return;
      if (text !== '') yield text;
    }
  }
  // The last block may lack its end.
  const text = eventTextOf(rest + decoder.decode());
  if (text !== end && text !== '') yield text;
}

const end = '[DONE]';

function eventTextOf(block: string): string {
  const lines = block.trim().split('\n');
  const data = lines.filter(isDataLine);
  if (data.length > 0) return data.map(dataLineValue).join('\n').trim();
  // Comments and the like only keep the connection alive.
  return lines.every(line => /^(|event|id|retry):/.test(line)) ? '' : block.trim();
}

function isDataLine(line: string): boolean {
  return line.startsWith('data:');
}

function dataLineValue(line: string): string {
  return line.slice('data:'.length).trim();
}

/** The piece of the answer that an event holds. A text that is no JSON is the answer itself. */
function* readPiece(text: string): Generator<string> {
  let json: unknown;
  try {
    json = JSON.parse(text);
  } catch {
    yield text;
    return;
  }
  if (isJsonObject(json) && isJsonObject(json.error)) throw SkillError.refused(json.error);
  const piece = extractAnswerText(json);
  if (piece) yield piece;
}

/** The first place that holds anything counts, also where that is no text. */
function extractAnswerText(json: unknown): string | null {
  if (!isJsonObject(json)) return null;
  const choice = Array.isArray(json.choices) ? json.choices[0] : null;
  const text =
    partOf(partOf(choice, 'delta'), 'content') ??
    partOf(partOf(choice, 'message'), 'content') ??
    json.result ??
    partOf(json.output, 'text');
  return typeof text === 'string' ? text : null;
}

function partOf(value: unknown, name: string): unknown {
  return isJsonObject(value) ? value[name] : undefined;
}
