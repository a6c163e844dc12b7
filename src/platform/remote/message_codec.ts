import { joinBytes } from '../join_bytes.ts';

/** The key of an object that stands in the text in place of bytes. Nothing else that the app sends has such a key. */
const place = '\0bytes';

/** The message as JSON, and how many bytes belong in each of its places. */
type Text = readonly [message: unknown, lengths: readonly number[]];

/**
 * Writes a message as the length of its text, the text, and all bytes as they are. It is always sent as bytes: browsers
 * take twice as long for a big message that is sent as text.
 */
export function encodeMessage(message: unknown): Uint8Array<ArrayBuffer> {
  const pieces: Uint8Array[] = [];
  const withPlaces = hasBytes(message)
    ? replaceObjects(message, value =>
        value instanceof Uint8Array ? { [place]: pieces.push(value) - 1 } : null,
      )
    : message;
  const text: Text = [withPlaces, pieces.map(piece => piece.length)];
  const encodedText = new TextEncoder().encode(JSON.stringify(text));

  const whole = joinBytes([new Uint8Array(4), encodedText, ...pieces]);
  new DataView(whole.buffer).setUint32(0, encodedText.length);
  return whole;
}

export function decodeMessage(whole: ArrayBuffer): unknown {
  const textLength = new DataView(whole).getUint32(0);
  const text = new TextDecoder().decode(new Uint8Array(whole, 4, textLength));
  const [message, lengths]: Text = JSON.parse(text);
  if (lengths.length === 0) return message;
  let end = 4 + textLength;
  const pieces = lengths.map(length => {
    end += length;
    return new Uint8Array(whole, end - length, length);
  });
  return replaceObjects(message, value => pieces[Reflect.get(value, place)] ?? null);
}

function hasBytes(value: unknown): boolean {
  if (typeof value !== 'object' || value === null) return false;
  if (Array.isArray(value)) return value.some(hasBytes);
  return value instanceof Uint8Array || Object.values(value).some(hasBytes);
}

/** A copy of the value, in which `replacementOf` may replace objects. */
function replaceObjects(value: unknown, replacementOf: (value: object) => object | null): unknown {
  if (typeof value !== 'object' || value === null) return value;
  if (Array.isArray(value)) return value.map(item => replaceObjects(item, replacementOf));
  return (
    replacementOf(value) ??
    Object.fromEntries(Object.entries(value).map(([key, item]) => [key, replaceObjects(item, replacementOf)]))
  );
}
