import { type ReactNode, useCallback, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { Services } from '../../../app_state/services.ts';
import type { DateTime } from '../../../base/time/date_time.ts';
import type { TrackerRecord } from '../../data/tracker_record.ts';
import { showTrackerRecordEditor } from '../../editor/show_tracker_record_editor.tsx';
import styles from './record_timeline.module.css';
import { RowPlaces, type RowRange } from './row_places.ts';
import { TimelineEntry } from './timeline_entry.tsx';

interface RecordTimelineProps {
  readonly services: Services;
  /** All records, the newest first. */
  readonly records: readonly TrackerRecord[];
  /** The record that is marked. When it changes, the list scrolls to it. */
  readonly focusedId: string | undefined;
  readonly today: DateTime;
  /** Stands above the records, and scrolls with them. */
  readonly children: ReactNode;
}

/** How far rows are drawn beyond what is seen, in pixels. */
const ahead = 700;

/** All records under one another. Only those in sight are drawn, however many there are. */
export function RecordTimeline({ services, records, focusedId, today, children }: RecordTimelineProps) {
  const scroller = useRef<HTMLDivElement>(null);
  const head = useRef<HTMLDivElement>(null);
  const list = useRef<HTMLUListElement>(null);
  const below = useRef<HTMLLIElement>(null);
  const [seenHeights] = useState(() => new Map<string, number>());
  const places = useMemo(() => new RowPlaces(records, seenHeights), [records, seenHeights]);
  const [drawn, setDrawn] = useState<RowRange>({ first: 0, end: 8 });
  /** The record that was last scrolled to. */
  const reached = useRef<string>(undefined);

  const rowsInSight = useCallback((): RowRange => {
    const [view, rows] = [scroller.current, list.current];
    if (!view || !rows) return { first: 0, end: 0 };
    const top = view.getBoundingClientRect().top - rows.getBoundingClientRect().top;
    return places.rowsWithin(top - ahead, top + view.clientHeight + ahead);
  }, [places]);

  const edit = useCallback(
    (record: TrackerRecord) => void showTrackerRecordEditor(services, { record }),
    [services],
  );

  // After each drawing, since any of them may have moved the rows.
  useLayoutEffect(() => {
    const [view, rows] = [scroller.current, list.current];
    if (!view || !rows || view.clientHeight === 0) return;
    for (const row of rows.querySelectorAll('[aria-posinset]')) {
      places.see(Number(row.ariaPosInSet) - 1, row.getBoundingClientRect().height);
    }
    if (below.current) below.current.style.height = `${places.heightFrom(drawn.end)}px`;
    const wanted = focusedId === reached.current ? -1 : records.findIndex(({ id }) => id === focusedId);
    let range = rowsInSight();
    if (wanted >= 0) {
      // The row's place is a guess until its neighbours are drawn, too.
      const row = rows.querySelector(`[aria-posinset="${wanted + 1}"]`);
      if (row) {
        reached.current = focusedId;
        const place = row.getBoundingClientRect().top - view.getBoundingClientRect().top;
        view.scrollTop += place - 0.12 * view.clientHeight;
        range = rowsInSight();
      } else {
        const top = places.topOf(wanted);
        range = places.rowsWithin(top - ahead, top + view.clientHeight + ahead);
      }
    }
    if (!isSameRange(range, drawn)) setDrawn(range);
  });

  useLayoutEffect(() => {
    const observer = new ResizeObserver(() => follow());
    const follow = () => {
      const range = rowsInSight();
      // Drawn in the same frame, so that nobody sees the rows missing.
      flushSync(() => setDrawn(current => (isSameRange(range, current) ? current : range)));
    };
    const [view, above] = [scroller.current, head.current];
    if (!view || !above) return;
    const scrolled = () => {
      const isAtEnd = places.isHeld && view.scrollTop + view.clientHeight >= view.scrollHeight - 1;
      follow();
      if (!isAtEnd) return;
      // The last rows may turn out higher than they were guessed to be.
      places.hold();
      view.scrollTop = view.scrollHeight;
    };
    const release = ({ buttons }: PointerEvent) => {
      if (!places.isHeld || buttons !== 0) return;
      places.release();
      setDrawn(range => ({ ...range }));
    };
    const listening = new AbortController();
    const { signal } = listening;
    view.addEventListener('scroll', scrolled, { passive: true, signal });
    // The press was on the scroll bar, or on nothing.
    view.addEventListener('pointerdown', ({ target }) => target === view && places.hold(), { signal });
    view.addEventListener('pointerup', release, { signal });
    // Browsers do not tell when the bar itself is let go.
    view.addEventListener('pointermove', release, { signal });
    observer.observe(view);
    observer.observe(above);
    return () => {
      listening.abort();
      observer.disconnect();
    };
  }, [places, rowsInSight]);

  const { first, end } = drawn;
  return (
    <div ref={scroller} className={styles.scroller}>
      <div ref={head} className={styles.head}>
        {children}
      </div>
      <ul ref={list} className={styles.list}>
        <li aria-hidden style={{ height: places.topOf(first) }} />
        {records.slice(first, end).map((record, place) => (
          <TimelineEntry
            key={record.id}
            record={record}
            older={records[first + place + 1]}
            row={first + place}
            count={records.length}
            isFocused={record.id === focusedId}
            today={today}
            onEdit={edit}
          />
        ))}
        <li ref={below} aria-hidden />
      </ul>
    </div>
  );
}

function isSameRange(a: RowRange, b: RowRange): boolean {
  return a.first === b.first && a.end === b.end;
}
