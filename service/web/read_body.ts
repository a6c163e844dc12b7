import type { IncomingMessage } from 'node:http';
import { badForm, Refusal, TooLong } from './refusal.ts';

type Values = Readonly<Record<string, unknown>>;

/**
 * Reads the object that a request brings; an empty one when it brings nothing. Gives its size, too, which nobody has to
 * tell before.
 */
export async function readBody(
  request: IncomingMessage,
  mostBytes: number,
): Promise<{ readonly values: Values; readonly size: number }> {
  const pieces: Buffer[] = [];
  let length = 0;
  // It is read to the end also when it is too long: whoever is still sending does not listen.
  for await (const piece of request) {
    length += piece.length;
    if (length <= mostBytes) pieces.push(piece);
  }
  if (length > mostBytes) throw new TooLong();
  const text = Buffer.concat(pieces).toString();
  const isForm = request.headers['content-type']?.startsWith('application/x-www-form-urlencoded');
  const body = isForm ? Object.fromEntries(new URLSearchParams(text)) : parse(text);
  if (typeof body !== 'object' || body === null || Array.isArray(body)) throw new Refusal(badForm);
  return { values: body as Values, size: length };
}

function parse(text: string): unknown {
  try {
    return text === '' ? {} : JSON.parse(text);
  } catch {
    return null;
  }
}
