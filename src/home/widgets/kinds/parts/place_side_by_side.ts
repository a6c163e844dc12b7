import { clustersOf, lanesOf } from '../../../../calendar_ui/time_grid/timed_tiles.ts';

interface Stretch {
  readonly from: number;
  readonly minutes: number;
}

/** Places pieces of a day: those that happen at the same time share the width. */
export function placeSideBySide<P extends Stretch>(pieces: readonly P[]) {
  return clustersOf(pieces.toSorted((a, b) => a.from - b.from)).flatMap(cluster => {
    const lanes = lanesOf(cluster);
    const laneCount = Math.max(...lanes) + 1;
    return cluster.map((piece, index) => ({ ...piece, lane: lanes[index] ?? 0, laneCount }));
  });
}
