/** In pixels of the picture as it is seen, from its upper left corner. */
export type Point = readonly [x: number, y: number];

/** What stands together on one line. */
export interface PictureWord {
  readonly words: string;
  /** Clockwise from the upper left one. */
  readonly corners: readonly [Point, Point, Point, Point];
  /** Where the colour changes next: to the left, above, to the right, below. That is where its cell ends, if it is in one. */
  readonly edges: readonly [Point, Point, Point, Point];
}

export interface PictureReader {
  /** What it needs is there, and no longer on its way. */
  readonly isReady: boolean;
  /** Fails with a `Refusal`. */
  read(picture: Uint8Array, signal: AbortSignal): Promise<readonly PictureWord[]>;
  stop(): void;
}
