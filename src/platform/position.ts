export interface Coordinates {
  readonly latitude: number;
  readonly longitude: number;
}

/**
 * refusedForGood: the browser does not even ask the user any more. none: no position now, but there may be one at
 * another time or place.
 */
export type PositionAnswer = Coordinates | 'refused' | 'refusedForGood' | 'none';

export interface Positions {
  /** Finds where the device is. With `mayAsk` off, only a permission that was given before leads to an answer. */
  find(options: { readonly mayAsk: boolean }): Promise<PositionAnswer>;
}
