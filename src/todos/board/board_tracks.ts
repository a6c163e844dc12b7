import type { TodoBoardLayout } from '../../app_state/enumerations.ts';

interface BoardMeasures {
  readonly width: number;
  readonly columnCount: number;
  readonly layout: TodoBoardLayout;
  readonly isPhone: boolean;
}

const leastWidths: Readonly<Record<TodoBoardLayout, number>> = { lane: 272, overview: 320 };

/** How many columns stand side by side. */
export function trackCount({ width, columnCount, layout, isPhone }: BoardMeasures): number {
  if (isPhone) return Math.min(columnCount, 2);
  const gap = 12;
  const fitting = Math.floor((width - 2 * gap + gap) / (leastWidths[layout] + gap));
  return Math.max(1, Math.min(fitting, columnCount));
}

/** Puts each card into the track with the most room. Gives the places of the cards of each track. */
export function placeInTracks(heights: readonly number[], count: number): readonly (readonly number[])[] {
  const tracks = Array.from({ length: count }, () => ({ height: 0, places: [] as number[] }));
  for (const [place, height] of heights.entries()) {
    const lowest = tracks.reduce((best, track) => (track.height < best.height ? track : best));
    lowest.places.push(place);
    lowest.height += height;
  }
  return tracks.map(({ places }) => places);
}
