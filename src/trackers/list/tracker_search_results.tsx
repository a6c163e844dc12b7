/*
 * Lists what a search found, as one flat run of rows: a heading for each tracker, followed by its
 * matching records. The map from tracker name to records is flattened once per result, and
 * `LazyRows` draws a heading or a record depending on whether the row carries one. Presses go back
 * to `TrackerListState.press`, with the record's id when a record was pressed. The component is
 * memoised, so it is skipped while `list` and `results` stay the same objects.
 */
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import LockOutlined from '@mui/icons-material/LockOutlined';
import { memo, useMemo } from 'react';
import { LazyRows } from '../../ui_common/lists/lazy_rows.tsx';
import { RowButton } from '../../ui_common/rows/row_button.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { recordManagerKey } from '../data/record_manager.ts';
import type { TrackerRecord } from '../data/tracker_record.ts';
import { TrackerItemIcon } from '../look/tracker_item_icon.tsx';
import type { TrackerListState } from './tracker_list.ts';
import styles from './tracker_search_results.module.css';

interface TrackerSearchResultsProps {
  readonly list: TrackerListState;
  readonly results: ReadonlyMap<string, readonly TrackerRecord[]>;
}

/**
 * `name` and `count` are repeated on each row, so a row can be drawn without looking at its
 * neighbours.
 */
interface FoundRow {
  readonly name: string;
  /** Number of records that were found of the tracker. */
  readonly count: number;
  /** Null for the line with the tracker's name above its records. */
  readonly record: TrackerRecord | null;
}

/** Each tracker that was found, with those of its records that match. */
export const TrackerSearchResults = memo(function TrackerSearchResults({
  list,
  results,
}: TrackerSearchResultsProps) {
  // The leading null makes the heading. A map with A → [r1, r2] and B → [] gives four rows: A, r1,
  // r2, B. A tracker without matching records thus still gets its heading, with a count of 0.
  const rows = useMemo(
    () =>
      [...results].flatMap(([name, records]): FoundRow[] =>
        [null, ...records].map(record => ({ name, count: records.length, record })),
      ),
    [results],
  );
  // The block size grows with the square root of the rows and never falls below 8: 100 rows give 5
  // and so 8, while 1600 rows give 20.
  return (
    <LazyRows
      rows={rows}
      rowHeight={58}
      drawnAtOnce={16}
      // A word may stand in all records: there must be neither too many blocks then, nor too long ones.
      blockSize={Math.max(8, Math.ceil(Math.sqrt(rows.length) / 2))}
      className={styles.rows}
      draw={({ name, count, record }) =>
        record ? (
          <RecordRow key={record.id} record={record} onClick={() => list.press(name, record.id)} />
        ) : (
          <TrackerHeading key={name} name={name} count={count} onClick={() => list.press(name)} />
        )
      }
    />
  );
});

interface TrackerHeadingProps {
  readonly name: string;
  readonly count: number;
  readonly onClick: () => void;
}

/**
 * The heading itself is not pressable. `onClick` is used only when no records follow, where an
 * extra row offers to open the tracker; otherwise the record rows do that.
 */
function TrackerHeading({ name, count, onClick }: TrackerHeadingProps) {
  // Icon, colour and lock are read from the manager at drawing time, as the search results carry
  // only names and records. A locked tracker shows a lock in place of its count.
  const { isLock, iconCodePoint, colorValue } = useService(recordManagerKey).categoryByName(name);
  return (
    <li className={styles.tracker}>
      <div className={styles.heading}>
        <TrackerItemIcon iconCodePoint={iconCodePoint} color={colorValue} size={18} />
        <strong>{name}</strong>
        {isLock ? <LockOutlined className={styles.lock} titleAccess="已加锁" /> : <span>{count} 条</span>}
      </div>
      {count === 0 && (
        <div className={styles.row} data-row={name}>
          <RowButton tabIndex={-1} onClick={onClick}>
            {isLock ? '验证后查看记录' : '查看追踪项目'}
          </RowButton>
          <ChevronRightRounded />
        </div>
      )}
    </li>
  );
}

interface RecordRowProps {
  readonly record: TrackerRecord;
  readonly onClick: () => void;
}

function RecordRow({ record, onClick }: RecordRowProps) {
  const { value, unit, type, desc, year, month, day } = record;
  // Empty parts are dropped before joining, so no separator is left hanging when only one of them
  // is there.
  const details = [type, desc].filter(text => text !== '').join(' · ');
  // The title joins value and unit without a space, '72' and 'kg' to '72kg'. A record without a
  // value is titled by its type, or by a fixed text if that is empty too.
  return (
    <li className={styles.row} data-row={`record ${record.id}`}>
      <RowButton tabIndex={-1} onClick={onClick}>
        <span className={styles.title}>{value === '' ? type || '打卡记录' : value + unit}</span>
        {details !== '' && <span className={styles.details}>{details}</span>}
      </RowButton>
      <time>
        {year}/{month}/{day}
      </time>
      <ChevronRightRounded />
    </li>
  );
}
