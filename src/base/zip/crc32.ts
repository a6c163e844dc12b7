const table = Uint32Array.from({ length: 256 }, (_, byte) => {
  let rest = byte;
  for (let bit = 0; bit < 8; bit++) rest = rest & 1 ? (rest >>> 1) ^ 0xedb88320 : rest >>> 1;
  return rest;
});

/**
 * The checksum by which a ZIP file proves that its content is whole. `before` is the checksum of the bytes in front of
 * these.
 */
export function crc32(bytes: Uint8Array, before = 0): number {
  let sum = ~before;
  // An index is faster than `of` for millions of bytes.
  for (let at = 0; at < bytes.length; at++) {
    sum = (table[(sum ^ (bytes[at] ?? 0)) & 0xff] ?? 0) ^ (sum >>> 8);
  }
  return ~sum >>> 0;
}
