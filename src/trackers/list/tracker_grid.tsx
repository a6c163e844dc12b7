/*
 * Shows trackers as cards in as many columns as the measured width allows. The lazy list counts
 * each card as a row, so the height of a line is divided by the columns, and blocks hold whole
 * lines: with 3 columns, 9 cards.
 */
import type { CSSProperties, ReactNode } from 'react';
import { LazyRows } from '../../ui_common/lists/lazy_rows.tsx';
import { useBox } from '../../ui_common/split/use_box.tsx';
import { useTextMeasure } from '../../ui_common/text_measure/use_text_measure.tsx';
import type { RecordCategory } from '../data/record_category.ts';
import styles from './tracker_list.module.css';

interface TrackerGridProps {
  readonly items: readonly RecordCategory[];
  readonly draw: (item: RecordCategory) => ReactNode;
  readonly isSinglePane: boolean;
}

const gap = 9;
const cardHeight = 130;

/** Lays out cards, as many in a line as there is room for. */
export function TrackerGrid({ items, draw, isSinglePane }: TrackerGridProps) {
  const [{ width }, measure] = useBox();
  const { textScale } = useTextMeasure();
  const cardWidth = (isSinglePane ? 112 : 124) * textScale;
  // The last card needs no gap after it, so one is added to the width: (500 + 9) / (124 + 9) gives
  // 3 columns. At least one remains when the width is 0.
  const columns = Math.max(1, Math.floor((width + gap) / (cardWidth + gap)));
  return (
    <div style={{ '--columns': columns } as CSSProperties}>
      <div ref={measure} />
      <LazyRows
        rows={items}
        rowHeight={(cardHeight * textScale + gap) / columns}
        drawnAtOnce={40}
        blockSize={columns * Math.ceil(8 / columns)}
        className={styles.grid}
        draw={draw}
      />
    </div>
  );
}
