import { isJsonObject, type JsonObject } from '../../../src/base/text/json_object.ts';

/**
 * Finds the JSON objects in a text that is still being written, and gives each as soon as it is complete: those inside
 * others first.
 */
export async function* objectsIn(pieces: AsyncIterable<string>): AsyncGenerator<JsonObject> {
  let text = '';
  let at = 0;
  let isInString = false;
  const starts: number[] = [];
  for await (const piece of pieces) {
    text += piece;
    for (; at < text.length; at++) {
      const character = text[at];
      if (isInString) {
        // The character after the backslash may only come with the next piece.
        if (character === '\\' && at + 1 === text.length) break;
        if (character === '\\') at++;
        else if (character === '"') isInString = false;
      } else if (character === '"') isInString = starts.length > 0;
      else if (character === '{') starts.push(at);
      else if (character === '}') {
        const object = decode(text.slice(starts.pop() ?? at, at + 1));
        if (object) yield object;
      }
    }
  }
}

function decode(text: string): JsonObject | null {
  try {
    const value: unknown = JSON.parse(text);
    return isJsonObject(value) ? value : null;
  } catch {
    return null;
  }
}
