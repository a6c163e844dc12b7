import { daysOfSpan } from '../../../events/range/item_days.ts';
import { formatTimeRange } from '../../../events/texts/item_time_text.ts';
import { cssColor } from '../../../ui_common/look/color.ts';
import { useNotifier } from '../../../ui_common/state/use_notifier.tsx';
import { placeOf } from '../timed_item_tile.tsx';
import { isAboveHours, pieceOn } from '../timed_tiles.ts';
import type { GridHands } from './grid_hands.ts';
import styles from './hand_tiles.module.css';

interface HandTilesProps {
  readonly hands: GridHands;
  /** In pixels. */
  readonly leftOf: (day: number) => number;
}

/** What is being drawn, stretched or dragged, as it would be. */
export function HandTiles({ hands, leftOf }: HandTilesProps) {
  const preview = useNotifier(hands.preview);
  if (!preview || isAboveHours(preview.entry)) return null;
  const { entry, lane = { lane: 0, laneCount: 1 } } = preview;
  const { first, last } = daysOfSpan(entry);
  return [first, last].map((day, index) => {
    const piece = pieceOn(day, entry);
    if (!piece || (index === 1 && last === first)) return null;
    return (
      <div key={day} className={styles.day} style={{ left: leftOf(day) }}>
        <div
          className={styles.tile}
          style={{
            ...placeOf({ ...piece, ...lane }),
            color: entry.color === null ? undefined : cssColor(entry.color),
          }}
        >
          <span className={styles.text}>{formatTimeRange(entry.start, entry.end, '–')}</span>
        </div>
      </div>
    );
  });
}
