import type { ViewEntry } from '../../events/range/view_entry.ts';

/** The part of an item that lies in one row. */
export interface BarPiece {
  readonly entry: ViewEntry;
  /** The column of the first cell that it covers, from 0. */
  readonly column: number;
  readonly dayCount: number;
  readonly beginsEarlier: boolean;
  readonly endsLater: boolean;
}

export interface PlacedBar extends BarPiece {
  readonly lane: number;
  /**
   * How many lanes the bar takes. More than 1 where nothing follows below: a long title and the time may go on there.
   */
  readonly laneSpan: number;
  /** The first of its days, counted from 0, at whose end the bar says how much else is on that day. */
  readonly countedDay?: number | undefined;
}

export function lastsDays({ dayCount, beginsEarlier, endsLater }: BarPiece): boolean {
  return dayCount > 1 || beginsEarlier || endsLater;
}
