import type { ReactNode } from 'react';
import { clockText, formatTimeRange } from '../../../calendar_core/days/date_texts.ts';
import { daysOfSpan } from '../../../events/range/item_days.ts';
import type { ColumnPlace } from '../../../ui_common/layout/split_list_row.ts';
import { cssColor } from '../../../ui_common/look/color.ts';
import { useNotifier } from '../../../ui_common/state/use_notifier.tsx';
import { tileStyle } from '../timed_item_tile.tsx';
import { isAboveHours, pieceOn } from '../timed_tiles.ts';
import type { GridHands } from './grid_hands.ts';
import styles from './hand_tiles.module.css';

interface HandTilesProps {
  readonly hands: GridHands;
  readonly columnOf: (day: number) => ColumnPlace;
}

/** Shows what is being drawn, stretched or dragged, as it would be among the hours. */
export function HandTiles({ hands, columnOf }: HandTilesProps): ReactNode {
  const preview = useNotifier(hands.preview);
  if (!preview || isAboveHours(preview.entry)) return null;
  const { entry, lanes = { lane: 0, laneSpan: 1, laneCount: 1 } } = preview;
  const { first, last } = daysOfSpan(entry);
  const color = entry.color === null ? undefined : cssColor(entry.color);
  return [...new Set([first, last])].map(day => {
    const piece = pieceOn(day, entry);
    return (
      piece && (
        <div key={day} className={styles.day} style={columnOf(day)}>
          <div className={styles.tile} style={{ ...tileStyle({ ...piece, ...lanes }), color }}>
            <div className={styles.texts}>
              <div>{entry.title}</div>
              {formatTimeRange(entry.start, entry.end, '–')}
            </div>
          </div>
        </div>
      )
    );
  });
}

/** Marks the days on which the item would last all day. */
export function HandDays({ hands, columnOf }: HandTilesProps): ReactNode {
  const preview = useNotifier(hands.preview);
  if (!preview || !isAboveHours(preview.entry)) return null;
  const { first, last } = daysOfSpan(preview.entry);
  const { left } = columnOf(first);
  const end = columnOf(last);
  return <div className={styles.days} style={{ left, width: end.left + end.width - left }} />;
}

/** Names the times of the item beside the hours, since a finger covers much of the rest. */
export function HandTimes({ hands }: { readonly hands: GridHands }): ReactNode {
  const preview = useNotifier(hands.preview);
  if (!preview || isAboveHours(preview.entry)) return null;
  const { start, end } = preview.entry;
  const times = [start, end ?? start];
  return times.map((time, index) => (
    <span
      // biome-ignore lint/suspicious/noArrayIndexKey: the first is the start, the second the end.
      key={index}
      className={styles.time}
      style={{ top: `${((time.isMidnight && index === 1 ? 24 : time.hour + time.minute / 60) / 24) * 100}%` }}
    >
      {clockText(time)}
    </span>
  ));
}
