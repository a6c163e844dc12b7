/** The namespace of addresses (RFC 4122). */
const namespace = '6ba7b8119dad11d180b400c04fd430c8';

/** The id that a new event gets: the same each time that it is sent, so that Google never makes a second one. */
export async function googleEventIdFor(categoryId: string, eventId: string): Promise<string> {
  const name = new TextEncoder().encode(`${categoryId}/${eventId}`);
  const bytes = new Uint8Array([
    ...(namespace.match(/../g) ?? []).map(byte => Number.parseInt(byte, 16)),
    ...name,
  ]);
  const hash = new Uint8Array(await crypto.subtle.digest('SHA-1', bytes)).slice(0, 16);
  const digits = Array.from(hash, (byte, at) => {
    const marked = at === 6 ? (byte & 0x0f) | 0x50 : at === 8 ? (byte & 0x3f) | 0x80 : byte;
    return marked.toString(16).padStart(2, '0');
  });
  return `c${digits.join('')}`;
}
