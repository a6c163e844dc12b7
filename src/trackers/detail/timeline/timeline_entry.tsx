/*
 * Draws one row of the timeline: date, content and note of a record, then the gap to the next
 * older one. The row is memoized, so while `RecordTimeline` scrolls, a row whose props stay the
 * same is not drawn again. The timeline finds its rows by `aria-posinset`, both to measure them
 * and to scroll to a record.
 */
import { type CSSProperties, memo } from 'react';
import type { DateTime } from '../../../base/time/date_time.ts';
import { clockText, dateText } from '../../../calendar_core/days/date_texts.ts';
import { RowButton } from '../../../ui_common/rows/row_button.tsx';
import type { TrackerRecord } from '../../data/tracker_record.ts';
import { gapLabel, recordSpanDays, relativeDayLabel } from '../../figures/record_days.ts';
import styles from './timeline_entry.module.css';

interface TimelineEntryProps {
  /**
   * A tap on its date hands this whole record to `onEdit`.
   */
  readonly record: TrackerRecord;
  /** The next record in the list. */
  readonly older: TrackerRecord | undefined;
  /**
   * Place among all records, counted from 0, not among those drawn. `aria-posinset` counts from 1,
   * and the timeline takes the 1 off again when it measures.
   */
  readonly row: number;
  /** Number of all records. */
  readonly count: number;
  readonly isFocused: boolean;
  readonly today: DateTime;
  /**
   * Has to stay the same function between drawings, or `memo` would draw each row anew; the
   * timeline keeps it with `useCallback`.
   */
  readonly onEdit: (record: TrackerRecord) => void;
}

/** A record on the line of time, with the time that lies between it and the one before. */
export const TimelineEntry = memo(function TimelineEntry(props: TimelineEntryProps) {
  const { record, older, row, count, isFocused, today, onEdit } = props;
  const { hasDay, type, value, unit, desc } = record;
  // Fades with the place in the list: of 100 records, row 0 has 1, row 50 has 0.775 and row 99
  // about 0.55. The marked record keeps full strength wherever it lies.
  const strength = isFocused ? 1 : 1 - (row / count) * 0.45;
  // Conditions that do not hold leave `false` here, which is filtered out before joining. A list
  // with a single record is both newest and oldest.
  const className = [
    styles.entry,
    row === 0 && styles.newest,
    !older && styles.oldest,
    isFocused && styles.focused,
  ];
  return (
    <li
      className={className.filter(Boolean).join(' ')}
      style={{ '--strength': strength } as CSSProperties}
      aria-posinset={row + 1}
      aria-setsize={count}
      aria-current={isFocused ? 'true' : undefined}
    >
      <span className={styles.rail} />
      <div className={styles.card}>
        <div className={styles.head}>
          <RowButton className={styles.date} onClick={() => onEdit(record)}>
            {hasDay ? dateText(record) : '没有日期'}
          </RowButton>
          {hasDay && (
            <>
              <time>{clockText(record)}</time>
              <span className={styles.age}>{relativeDayLabel(record, today)}</span>
            </>
          )}
        </div>
        {(type !== '' || value !== '') && (
          <div className={styles.content}>
            {type !== '' && <span className={styles.type}>{type}</span>}
            {value !== '' && (
              <span className={styles.value}>
                {value}
                {unit}
              </span>
            )}
          </div>
        )}
        {desc !== '' && <p className={styles.desc}>{desc}</p>}
      </div>
      {older && (
        <div className={styles.gap}>
          <svg aria-hidden="true">
            <line x1="50%" x2="50%" y1="0" y2="100%" />
          </svg>
          {older.hasDay && <span>{gapLabel(recordSpanDays([record, older]))}</span>}
        </div>
      )}
    </li>
  );
});
