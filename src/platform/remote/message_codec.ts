/** Stands in a message's text where bytes belong; nothing else that the app sends has such a key. */
const place = '\0bytes';

/** Text for most messages. With bytes in it: the length of the text, the text, and then the bytes as they are. */
export function encodeMessage(message: unknown): string | Uint8Array<ArrayBuffer> {
  if (!hasBytes(message)) return JSON.stringify(message);
  const pieces: Uint8Array[] = [];
  let size = 0;
  const text = JSON.stringify(
    replaceObjects(message, value => {
      if (!(value instanceof Uint8Array)) return null;
      pieces.push(value);
      size += value.length;
      return { [place]: [size - value.length, size] };
    }),
  );
  const textBytes = new TextEncoder().encode(text);
  const whole = new Uint8Array(4 + textBytes.length + size);
  new DataView(whole.buffer).setUint32(0, textBytes.length);
  let offset = 4;
  for (const piece of [textBytes, ...pieces]) {
    whole.set(piece, offset);
    offset += piece.length;
  }
  return whole;
}

export function decodeMessage(encoded: unknown): unknown {
  if (typeof encoded === 'string') return JSON.parse(encoded);
  if (!(encoded instanceof ArrayBuffer)) throw new TypeError('Not a message');
  const textEnd = 4 + new DataView(encoded).getUint32(0);
  const text = new TextDecoder().decode(new Uint8Array(encoded, 4, textEnd - 4));
  const bytes = new Uint8Array(encoded, textEnd);
  return replaceObjects(JSON.parse(text), value => {
    const range: unknown = Reflect.get(value, place);
    return Array.isArray(range) ? bytes.subarray(Number(range[0]), Number(range[1])) : null;
  });
}

function hasBytes(value: unknown): boolean {
  if (typeof value !== 'object' || value === null) return false;
  if (Array.isArray(value)) return value.some(hasBytes);
  return value instanceof Uint8Array || Object.values(value).some(hasBytes);
}

/** A copy in which each object is replaced for which `replacementOf` has something. */
function replaceObjects(value: unknown, replacementOf: (value: object) => object | null): unknown {
  if (typeof value !== 'object' || value === null) return value;
  if (Array.isArray(value)) return value.map(item => replaceObjects(item, replacementOf));
  return (
    replacementOf(value) ??
    Object.fromEntries(Object.entries(value).map(([key, item]) => [key, replaceObjects(item, replacementOf)]))
  );
}
