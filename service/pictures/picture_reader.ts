/** A place in pixels of the picture as it is seen, from its upper left corner. */
export type Point = readonly [x: number, y: number];

/** Words that stand together on one line. */
export interface PictureWord {
  readonly words: string;
  /** Corners of the words, clockwise from the upper left one. */
  readonly corners: readonly [Point, Point, Point, Point];
  /** Where the colour changes next: to the left, above, to the right, below. That is where its cell ends, if it is in one. */
  readonly edges: readonly [Point, Point, Point, Point];
}

export interface PictureReader {
  /** Whether all that it needs is installed. */
  readonly isReady: boolean;
  /** Gives the words in a picture. Fails with a `Refusal`. */
  read(picture: Uint8Array, signal: AbortSignal): Promise<readonly PictureWord[]>;
  stop(): void;
}
