/** The pixels of a picture, some rows at a time: nothing has to hold all of them. */
export interface DrawnPicture {
  readonly width: number;
  readonly height: number;
  /** Red, green, blue and opacity of each pixel, from the top. */
  readonly rows: AsyncIterable<Uint8Array>;
}

/** Packs all pieces into one zlib stream. */
export async function deflated(pieces: AsyncIterable<Uint8Array<ArrayBuffer>>): Promise<Uint8Array> {
  const { readable, writable } = new CompressionStream('deflate');
  const compressed = new Response(readable).arrayBuffer();
  const writer = writable.getWriter();
  for await (const piece of pieces) await writer.write(piece);
  await writer.close();
  return new Uint8Array(await compressed);
}
