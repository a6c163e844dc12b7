import type { ViewEntry } from '../../events/range/view_entry.ts';

/** The part of an item that lies in one row. */
export interface BarPiece {
  readonly entry: ViewEntry;
  /** Of the first cell that it covers, from 0. */
  readonly column: number;
  readonly dayCount: number;
  readonly beginsEarlier: boolean;
  readonly endsLater: boolean;
}

export interface PlacedBar extends BarPiece {
  readonly lane: number;
  /** More than 1 where nothing follows below: a long title and the time may go on there. */
  readonly laneSpan: number;
  /** Of its days, from 0: the first at whose end it says how much else is on it. */
  readonly countedDay?: number | undefined;
}

export function lastsDays({ dayCount, beginsEarlier, endsLater }: BarPiece): boolean {
  return dayCount > 1 || beginsEarlier || endsLater;
}
